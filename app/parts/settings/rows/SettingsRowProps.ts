export type SettingsRowProps = {
  /** The last row of a section has no line below it. */
  last: boolean
}
