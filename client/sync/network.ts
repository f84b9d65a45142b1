export type Network = {
  isOnline(): boolean
  /**
   * Calls the listener on each change, and whenever the person returns to the app: a change may have been
   * missed, and failed requests are worth a retry. Returns a function that stops listening.
   */
  subscribe(listener: () => void): () => void
}
