import { isDayKey } from '../dates/dayKeys'
import { isoInstant } from '../dates/isoInstant'
import { DAY_MS, instantToWall, isValidZoneName, readableZone, wallToInstant } from '../dates/zones'
import { compareTexts } from '../values/compareTexts'

export const TASK_TIME_PATTERN = /^(?:[01]\d|2[0-3]):[0-5]\d$/

/** A due date. With a time zone it is a fixed moment; without one it means the same local day and time everywhere. */
export type TaskDay = {
  dueOn: string | null
  dueTime: string | null
  dueZone: string | null
}

export type LocalDay = Pick<TaskDay, 'dueOn' | 'dueTime'>

type StatedTaskDay = Pick<TaskDay, 'dueOn'> & Partial<TaskDay>

export const NO_TASK_DAY: Readonly<TaskDay> = Object.freeze({
  dueOn: null,
  dueTime: null,
  dueZone: null,
})

export function checkTaskDay(
  input: StatedTaskDay | null,
): { ok: true; day: TaskDay } | { ok: false; message: string } {
  if (!input?.dueOn) return { ok: true, day: { ...NO_TASK_DAY } }
  const { dueOn, dueTime = null } = input
  const dueZone = dueTime === null ? null : (input.dueZone ?? null)
  if (!isDayKey(dueOn)) return refused(dueOn, 'a day')
  if (dueTime !== null && !TASK_TIME_PATTERN.test(dueTime)) return refused(dueTime, 'a time')
  if (dueZone !== null && !isValidZoneName(dueZone)) return refused(dueZone, 'a time zone')
  return { ok: true, day: { dueOn, dueTime, dueZone } }
}

function refused(value: string, expected: string): { ok: false; message: string } {
  return { ok: false, message: `"${value}" is not ${expected}` }
}

export function localDayOf(day: StatedTaskDay, zone: string | null): LocalDay {
  const { dueOn, dueTime = null } = day
  const pinnedZone = zoneOfPinned(day)
  const wall = pinnedZone === null ? null : wallOf(dueOn, dueTime)
  if (wall === null) return { dueOn, dueTime }
  return dayAndTime(instantToWall(wallToInstant(wall, pinnedZone), zone))
}

/** The due moment as UTC text with milliseconds. A day without a time counts from midnight. */
export function dayInstant(day: StatedTaskDay, zone: string | null): string | null {
  const wall = wallOf(day.dueOn, day.dueTime ?? '00:00')
  if (wall === null) return null
  return new Date(wallToInstant(wall, zoneOfPinned(day) ?? zone)).toISOString()
}

/** Sorts by day. On the same day, tasks without a time come first; tasks without a day come last. */
export function compareDays(a: StatedTaskDay, b: StatedTaskDay): -1 | 0 | 1 {
  return (
    compareTexts(a.dueOn || '~', b.dueOn || '~') || compareTexts(a.dueTime ?? '', b.dueTime ?? '')
  )
}

/** A task is never overdue on its due date, even after its due time. */
export function isOverdue(day: StatedTaskDay, todayKey: string, zone?: string): boolean {
  const { dueOn } = zone ? localDayOf(day, zone) : day
  return dueOn ? dueOn < todayKey : false
}

/** The due fields of notes. Tasks also store them, for older apps. */
type OldDueFields = {
  scheduledFor: string | null
  dueAt: string | null
  dueAllDay: boolean
  /** With "relative_past", `dueAt` isn't a due date and is ignored. */
  dueBasis: string | null
}

export function dayFromOldFields(old: Partial<OldDueFields>, zone: string | null): TaskDay {
  const planned = plannedDay(old, zone)
  const due = dueDay(old, zone)
  const chosen = planned && due ? earlierOrTimed(planned, due) : (planned ?? due)
  return { ...NO_TASK_DAY, ...chosen }
}

export function oldFieldsFromDay(day: StatedTaskDay, zone: string | null): OldDueFields {
  const dueAt = dayInstant(day, zone)
  const dueAllDay = dueAt !== null && !day.dueTime
  return { dueAt, dueAllDay, scheduledFor: null, dueBasis: null }
}

function plannedDay({ scheduledFor }: Partial<OldDueFields>, zone: string | null) {
  const wall = readWall(scheduledFor, zone)
  if (wall === null) return null
  const day = dayAndTime(wall)
  const wholeDay = { dueOn: day.dueOn, dueTime: null }
  // Midnight means that no time was planned.
  return dayInstant(day, zone) === dayInstant(wholeDay, zone) ? wholeDay : day
}

function dueDay({ dueAt, dueAllDay, dueBasis }: Partial<OldDueFields>, zone: string | null) {
  const wall = dueBasis === 'relative_past' ? null : readWall(dueAt, zone)
  if (wall === null) return null
  if (!dueAllDay) return dayAndTime(wall)
  // Whole days are stored as midnight, perhaps in another time zone. This picks the day with the nearest midnight.
  const { dueOn } = dayAndTime(wall + DAY_MS / 2 - 1)
  return { dueOn, dueTime: null }
}

function earlierOrTimed(planned: LocalDay, due: LocalDay): LocalDay {
  if (planned.dueOn === due.dueOn && (planned.dueTime === null) !== (due.dueTime === null)) {
    return planned.dueTime === null ? due : planned
  }
  return compareDays(due, planned) < 0 ? due : planned
}

/** The fixed time zone of a due date, if it has one. */
export function zoneOfPinned({ dueOn, dueTime, dueZone }: StatedTaskDay): string | null {
  return dueOn && dueTime && dueZone && isValidZoneName(dueZone) ? dueZone : null
}

/** A local time as a number (`wall`): 9:00 has the milliseconds of 9:00 UTC. */
function wallOf(dueOn: string | null, dueTime: string | null): number | null {
  if (!isDayKey(dueOn) || !dueTime || !TASK_TIME_PATTERN.test(dueTime)) return null
  return Date.parse(`${dueOn}T${dueTime}:00.000Z`)
}

function readWall(text: string | null | undefined, zone: string | null): number | null {
  if (!text) return null
  const instant = isoInstant(text, readableZone(zone))
  return instant === null ? null : instantToWall(instant, zone)
}

function dayAndTime(wall: number): { dueOn: string; dueTime: string } {
  const text = new Date(wall).toISOString()
  return { dueOn: text.slice(0, 10), dueTime: text.slice(11, 16) }
}
