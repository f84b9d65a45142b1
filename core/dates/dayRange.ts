/** Some days in a row, by their keys. Both are included. */
export type DayRange = { from: string; to: string }
