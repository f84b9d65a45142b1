/** Whether the device has a network. */
export type Network = {
  isOnline(): boolean
  /** Gives the way to stop listening. */
  subscribe(listener: () => void): () => void
}
