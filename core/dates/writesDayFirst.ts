/** Whether people with that language write 5 January as "5/1"; without one, that of the device. */
export function writesDayFirst(locale?: string): boolean {
  try {
    const parts = new Intl.DateTimeFormat(locale).formatToParts(0).map(({ type }) => type)
    return parts.indexOf('day') < parts.indexOf('month')
  } catch {
    return false
  }
}
