/** Whether the device has a network. */
export type Network = {
  isOnline(): boolean
  /**
   * Hears of each change, and each time that the person comes back to the app: it may have missed one,
   * and what failed is worth another try. Gives the way to stop listening.
   */
  subscribe(listener: () => void): () => void
}
