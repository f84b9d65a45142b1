/** What each row of a settings section gets. */
export type SettingsRowProps = {
  /** The final row of a section has no line under it. */
  last: boolean
}
