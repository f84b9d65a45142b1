/** A range of days, by their keys. Both ends are included. */
export type DayRange = { from: string; to: string }
