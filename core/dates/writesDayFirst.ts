/** Whether people with this locale write 5 January as "5/1". Uses the device's locale by default. */
export function writesDayFirst(locale?: string): boolean {
  try {
    const parts = new Intl.DateTimeFormat(locale).formatToParts(0).map(({ type }) => type)
    return parts.indexOf('day') < parts.indexOf('month')
  } catch {
    // The locale isn't valid.
    return false
  }
}
