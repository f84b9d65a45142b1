export type UpdateState = {
  /** The id of the update that the server offers. */
  available: string | null
  isDownloading: boolean
  /** The id of the downloaded update that the next restart will use. */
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
  check(): Promise<boolean>
  download(): Promise<void>
  restart(): Promise<void>
  /** Null for the default channel. */
  follow(channel: string | null): void
}
