export type UpdateState = {
  /** The update that the server offers. */
  available: string | null
  isDownloading: boolean
  /** The downloaded update that will be used after the next restart. */
  ready: string | null
}

/** Updates of the app's code without a new version from the store. */
export type UpdatesPort = {
  /** The channel that updates come from: "main", or a preview build. */
  channel: string | null
  /** Only updates for this version run in the installed app. */
  runtimeVersion: string
  /** When the running code was built, in milliseconds since 1970. Null if it was installed with the app. */
  madeAt: number | null
  getState(): UpdateState
  subscribe(listener: () => void): () => void
  /** Asks the server whether there is a newer version. */
  check(): Promise<boolean>
  download(): Promise<void>
  /** Restarts the app with the latest downloaded code. */
  restart(): Promise<void>
  /** Changes the channel for updates. Null is the default channel. */
  follow(channel: string | null): void
}
