export type SharedArchive = {
  uri: string
  filename: string
  /** The title of the share sheet. Only shown on Android. */
  title: string
}
