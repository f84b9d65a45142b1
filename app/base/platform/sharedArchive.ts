export type SharedArchive = {
  /** Where it lies on this device. */
  uri: string
  filename: string
  /** Over the share sheet, where that has a title. */
  title: string
}
