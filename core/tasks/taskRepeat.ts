import { z } from 'zod'
import { isDayKey } from '../dates/dayKeys'
import { isoInstant } from '../dates/isoInstant'
import { DAY_MS, instantToWall, isValidZoneName, wallToInstant } from '../dates/zones'
import { WEEKDAYS, type Weekday } from '../events/repeats/repeatRule'
import { at } from '../values/at'
import { isRecord } from '../values/recordOf'

const RECURRENCE_RULE_MAX_LENGTH = 64

export const WEEKDAY_WORDING = {
  MO: 'Monday',
  TU: 'Tuesday',
  WE: 'Wednesday',
  TH: 'Thursday',
  FR: 'Friday',
  SA: 'Saturday',
  SU: 'Sunday',
}
/** The next occurrence is at most a few steps away. Stops the search for dates too late for JavaScript. */
const MAX_STEPS = 500

const parsedRecurrenceSchema = z.object({
  freq: z.enum(['DAILY', 'WEEKLY', 'MONTHLY']),
  interval: z.int().min(1).max(99),
  byDay: z.array(z.enum(WEEKDAYS)).max(7),
  byMonthDay: z.int().min(1).max(31).nullable(),
  /**
   * For "every 2 weeks" and similar rules: the day from which intervals are counted, if the task itself was
   * postponed.
   */
  from: z.string().refine(isDayKey).nullable(),
})
export const recurrenceRuleSchema = z
  .string()
  .max(RECURRENCE_RULE_MAX_LENGTH)
  .refine((text) => parseRecurrence(text) !== null, 'unsupported recurrence rule')

type TaskRepeat = z.infer<typeof parsedRecurrenceSchema>

export function parseRecurrence(text: unknown): TaskRepeat | null {
  if (typeof text !== 'string' || text.length > RECURRENCE_RULE_MAX_LENGTH) return null
  const values = readParts(text)
  if (!values) return null
  const { FREQ, INTERVAL = '1', BYDAY, BYMONTHDAY, FROM, ...others } = values
  const isReadable =
    Object.keys(others).length === 0 &&
    isNumberOrAbsent(INTERVAL) &&
    isNumberOrAbsent(BYMONTHDAY) &&
    (BYDAY === undefined || FREQ === 'WEEKLY') &&
    (BYMONTHDAY === undefined || FREQ === 'MONTHLY')
  if (!isReadable) return null
  const codes = BYDAY?.split(',').map((code) => code.trim()) ?? []
  const rule = parsedRecurrenceSchema.safeParse({
    freq: FREQ,
    interval: Number(INTERVAL),
    byDay: [...new Set(codes)],
    byMonthDay: BYMONTHDAY === undefined ? null : Number(BYMONTHDAY),
    from: FROM?.replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3') ?? null,
  })
  return rule.success ? { ...rule.data, byDay: mondayFirst(rule.data.byDay) } : null
}

export function formatRecurrence({ freq, interval, byDay, byMonthDay, from }: TaskRepeat): string {
  const parts = [`FREQ=${freq}`, `INTERVAL=${interval}`]
  if (freq === 'WEEKLY' && byDay.length > 0) parts.push(`BYDAY=${mondayFirst(byDay).join(',')}`)
  if (freq === 'MONTHLY' && byMonthDay !== null) parts.push(`BYMONTHDAY=${byMonthDay}`)
  if (from !== null) parts.push(`FROM=${from.replaceAll('-', '')}`)
  return parts.join(';')
}

export function describeRecurrence(text: string): string | null {
  const rule = parseRecurrence(text)
  if (!rule) return null
  const { freq, interval, byDay, byMonthDay } = rule
  if (freq === 'DAILY') return interval === 1 ? 'every day' : `every ${interval} days`
  if (freq === 'MONTHLY') {
    if (interval === 12) return 'every year'
    const months = interval === 1 ? 'monthly' : `every ${interval} months`
    return byMonthDay === null ? months : `${months} on the ${ordinal(byMonthDay)}`
  }
  const shortNames = byDay.map((day) => WEEKDAY_WORDING[day].slice(0, 3)).join(', ')
  if (interval > 1) return `every ${interval} weeks${shortNames && ` on ${shortNames}`}`
  if (byDay.join() === 'MO,TU,WE,TH,FR') return 'every weekday'
  const [onlyDay] = byDay.length === 1 ? byDay : []
  return `every ${onlyDay ? WEEKDAY_WORDING[onlyDay] : shortNames || 'week'}`
}

type Series = {
  rule: string
  /** The first occurrence. All later ones have the same local time in `zone`. */
  anchorIso: string
  zone: string
  notBeforeIso: string
}

/** The first occurrence after both the anchor and `notBeforeIso`. */
export function nextOccurrence({ rule, anchorIso, zone, notBeforeIso }: Series): string | null {
  const repeat = parseRecurrence(rule)
  if (!repeat || !isValidZoneName(zone)) return null
  const anchor = isoInstant(anchorIso, zone)
  const notBefore = isoInstant(notBeforeIso, zone)
  if (anchor === null || notBefore === null) return null
  const after = Math.max(anchor, notBefore)
  const anchorWall = instantToWall(anchor, zone)
  const periods =
    periodNumber(repeat, instantToWall(after, zone)) - periodNumber(repeat, anchorWall)
  const firstStep = Math.floor(periods / repeat.interval)
  for (let step = firstStep; step < firstStep + MAX_STEPS; step += 1) {
    const next = wallTimesOf(repeat, anchorWall, step * repeat.interval)
      .map((wall) => wallToInstant(wall, zone))
      .find((instant) => instant > after)
    if (next !== undefined) return new Date(next).toISOString()
  }
  return null
}

/** The day of the first occurrence after both `anchor` and `day`. */
export function seriesNextDay(rule: string, anchor: string, day: string): string | null {
  if (!isDayKey(anchor) || !isDayKey(day)) return null
  const start = parseRecurrence(rule)?.from ?? anchor
  const after = anchor > day ? anchor : day
  const next = nextOccurrence({
    rule,
    anchorIso: `${start}T00:00:00.000Z`,
    zone: 'UTC',
    notBeforeIso: `${after}T00:00:00.000Z`,
  })
  return next?.slice(0, 10) ?? null
}

export function firstDayOfRepeat(rule: string, startDay: string): string | null {
  const repeat = parseRecurrence(rule)
  if (!repeat) return null
  if (repeat.byDay.length === 0 && repeat.byMonthDay === null) return startDay
  const eve = new Date(Date.parse(startDay) - DAY_MS).toISOString().slice(0, 10)
  return seriesNextDay(rule, eve, eve)
}

/**
 * Adds the weekday or day of the month to the rule, so that moving one occurrence doesn't move
 * all later ones.
 */
export function ruleOnDay(rule: string, day: string): string {
  const repeat = parseRecurrence(rule)
  if (!repeat) return rule
  const date = new Date(day)
  const weekday = at(WEEKDAYS, (date.getUTCDay() + 6) % 7)
  // `formatRecurrence` only writes the one that fits the rule's frequency.
  return formatRecurrence({
    ...repeat,
    byDay: repeat.byDay.length > 0 ? repeat.byDay : [weekday],
    byMonthDay: repeat.byMonthDay ?? date.getUTCDate(),
  })
}

/**
 * Makes an interval such as "every 2 weeks" count from `day`, even if the task is postponed. A rule that already counts
 * from another day keeps it. If `day` is null, the interval counts from the task's due date again.
 */
export function ruleFrom(rule: string, day: string | null): string {
  const repeat = parseRecurrence(rule)
  if (!repeat) return rule
  const from = repeat.interval === 1 ? null : day && (repeat.from ?? day)
  return formatRecurrence({ ...repeat, from })
}

/** Normalizes the record's repeat rule, or sets it to null if it can't be parsed. */
export function repairRecurrence(record: unknown): unknown {
  if (!isRecord(record)) return record
  if (!('recurrence' in record)) return { ...record, recurrence: null }
  if (typeof record.recurrence !== 'string') return record
  const rule = parseRecurrence(record.recurrence)
  const recurrence = rule && formatRecurrence(rule)
  return recurrence === record.recurrence ? record : { ...record, recurrence }
}

function readParts(text: string): Partial<Record<string, string>> | null {
  const values: Record<string, string> = {}
  for (const part of text.split(';').map((part) => part.trim().toUpperCase())) {
    if (part === '') continue
    const [, key, value] = /^([^=]+)=(.+)$/s.exec(part) ?? []
    if (!key || !value || Object.hasOwn(values, key.trim())) return null
    values[key.trim()] = value.trim()
  }
  return values
}

function isNumberOrAbsent(value: string | undefined): boolean {
  return value === undefined || /^\d+$/.test(value)
}

function mondayFirst(days: Weekday[]): Weekday[] {
  return WEEKDAYS.filter((day) => days.includes(day))
}

export function ordinal(n: number): string {
  const isTeen = n > 10 && n < 14
  const suffix = isTeen ? undefined : { 1: 'st', 2: 'nd', 3: 'rd' }[n % 10]
  return `${n}${suffix ?? 'th'}`
}

/** The number of the day, week (from Monday) or month that contains a local time. */
function periodNumber({ freq }: TaskRepeat, wall: number): number {
  const date = new Date(wall)
  if (freq === 'MONTHLY') return date.getUTCFullYear() * 12 + date.getUTCMonth()
  const day = Math.floor(wall / DAY_MS)
  // Day 0, 1 January 1970, was a Thursday.
  return freq === 'DAILY' ? day : Math.floor((day + 3) / 7)
}

/** Local times of the occurrences in one day, week or month. Period 0 contains the anchor. */
function wallTimesOf(rule: TaskRepeat, anchor: number, period: number): number[] {
  const { freq, byDay, byMonthDay } = rule
  if (freq === 'DAILY') return [anchor + period * DAY_MS]
  const day = new Date(anchor)
  const clock = anchor - Math.floor(anchor / DAY_MS) * DAY_MS
  // Only for rules that name a day. All devices and the server must compute the same times.
  const wholeSeconds = clock - (clock % 1000)
  if (freq === 'WEEKLY') {
    if (byDay.length === 0) return [anchor + period * 7 * DAY_MS]
    const monday = anchor - clock - ((day.getUTCDay() + 6) % 7) * DAY_MS + period * 7 * DAY_MS
    return byDay.map((code) => monday + WEEKDAYS.indexOf(code) * DAY_MS + wholeSeconds)
  }
  const month = day.getUTCMonth() + period
  const lastDay = new Date(Date.UTC(day.getUTCFullYear(), month + 1, 0)).getUTCDate()
  const date = Math.min(byMonthDay ?? day.getUTCDate(), lastDay)
  const midnight = Date.UTC(day.getUTCFullYear(), month, date)
  return [midnight + (byMonthDay === null ? clock : wholeSeconds)]
}
