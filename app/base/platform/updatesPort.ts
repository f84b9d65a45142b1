export type UpdateState = {
  /** The update that the server offers. */
  available: string | null
  isDownloading: boolean
  /** The downloaded update that the next restart brings. */
  ready: string | null
}

/** Newer code of the app, without a new app from the store. */
export type UpdatesPort = {
  /** Whose updates run: "main", or a test build's. */
  channel: string | null
  /** Only updates made for it run in this app. */
  runtimeVersion: string
  /** When the running code was made, in milliseconds since 1970; null: it came with the app. */
  madeAt: number | null
  getState(): UpdateState
  subscribe(listener: () => void): () => void
  /** Whether there is a newer one. */
  check(): Promise<boolean>
  download(): Promise<void>
  /** Starts the app again, with the newest code that was downloaded. */
  restart(): Promise<void>
  /** From now on updates come from this channel; null is the one that the app was built for. */
  follow(channel: string | null): void
}
