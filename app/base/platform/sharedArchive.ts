export type SharedArchive = {
  /** The address of the archive on this device. */
  uri: string
  filename: string
  /** The title of the share sheet, if it has one. */
  title: string
}
