/*
 * Picks the tasks completed within a range of days, as counted in the given time zone.
 */
import { shiftDay } from '../../dates/dayKeys'
import { dayKeyInZone, type Instant } from '../../dates/zones'
import { doneDayInWindow } from '../dayWindow'
import { type TaskReadRow, type TaskRow, taskRowFromRead } from '../taskRow'

/** `end` is exclusive. */
export function tasksDoneOnDays(
  rows: readonly TaskReadRow[],
  start: string,
  end: string,
  zone: string,
): TaskRow[] {
  return rows.map(taskRowFromRead).filter((task) => doneDayInWindow(task, { start, end }, zone))
}

export function tasksDoneToday(
  rows: readonly TaskReadRow[],
  now: Instant,
  zone: string,
): TaskRow[] {
  const today = dayKeyInZone(now, zone)
  // The end is excluded, so 2026-12-09 to 2026-12-10 covers just the 9th.
  return tasksDoneOnDays(rows, today, shiftDay(today, 1), zone)
}
