/** Includes both days: from "2024-05-01" to "2024-05-03" is three days. */
export type DayRange = { from: string; to: string }
