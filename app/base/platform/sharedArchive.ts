export type SharedArchive = {
  uri: string
  filename: string
  /** The title of the share sheet, if it has one. */
  title: string
}
