import { isDayKey } from '../dates/dayKeys'
import {
  clockWording,
  dayKeyWording,
  dayMonthToken,
  daysFromTodayKey,
  dayValueWording,
} from '../dates/dayWording'
import { dayDiffInZone } from '../dates/zones'
import { dayFromOldFields, type LocalDay, localDayOf, TASK_TIME_PATTERN } from '../tasks/taskDay'
import type { ActPayload } from './payloadFields'

const CLEARED_DAY: LocalDay = Object.freeze({ dueOn: null, dueTime: null })

/** The due date that an act sets, as seen in a time zone. Null if the act isn't about a date. */
export function recordedDay(payload: ActPayload, zone: string): LocalDay | null {
  if (!payload) return null
  if (!('day' in payload)) return olderDay(payload, zone)
  const { day, time, timeZone } = payload
  if (day === null) return CLEARED_DAY
  if (!isDayKey(day)) return null
  const dueTime = typeof time === 'string' && TASK_TIME_PATTERN.test(time) ? time : null
  const dueZone = typeof timeZone === 'string' ? timeZone : null
  return localDayOf({ dueOn: day, dueTime, dueZone }, zone)
}

/** Older acts had two dates, a planned one and a due date. */
function olderDay(payload: NonNullable<ActPayload>, zone: string): LocalDay | null {
  const due = instantField(payload, 'dueAt', 'due')
  const planned = instantField(payload, 'planned', 'scheduledFor')
  if (due === null && !planned) return CLEARED_DAY
  if (!due && !planned) return null
  const dueAllDay = payload.dueAllDay === true
  const fields = { dueAt: due ?? null, dueAllDay, scheduledFor: planned ?? null }
  const { dueOn, dueTime } = dayFromOldFields(fields, zone)
  return dueOn ? { dueOn, dueTime } : null
}

/** Undefined if the fields are missing or invalid, null if the act removes this date. */
function instantField(payload: NonNullable<ActPayload>, ...fields: string[]) {
  const value = payload[fields.find((field) => payload[field] !== undefined) ?? '']
  const isTime = typeof value === 'string' && !Number.isNaN(Date.parse(value))
  return value === null || isTime ? value : undefined
}

export function recordedDayValue({ dueOn, dueTime }: LocalDay, todayKey: string): string {
  return dueOn ? dayValueWording({ key: dueOn, time: dueTime }, todayKey) : 'No date'
}

/** For use within a sentence: "tomorrow, 3pm". */
export function recordedDayPhrase({ dueOn, dueTime }: LocalDay, todayKey: string): string | null {
  if (!dueOn) return null
  const distance = daysFromTodayKey(dueOn, todayKey)
  const near = distance === 0 ? 'today' : distance === 1 ? 'tomorrow' : null
  const day = near ?? dayKeyWording(dueOn, todayKey)
  const clock = dueTime && clockWording(dueTime)
  return day && clock ? `${day}, ${clock}` : day
}

export function formatStateDate(
  instant: string,
  { now, zone }: { now: Date; zone: string },
): string | null {
  if (Number.isNaN(Date.parse(instant))) return null
  return dayDiffInZone(now, instant, zone) === 0 ? 'today' : dayMonthToken(instant, now, zone)
}
