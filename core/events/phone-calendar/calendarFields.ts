import { isDayKey, shiftDay, startOfDay } from '../../dates/dayKeys'
import { storedInstant } from '../../dates/isoInstant'
import { NAME_MAX_LENGTH } from '../../limits/limits'
import { cutText } from '../../values/cutText'

const UNNAMED = 'Untitled event'

/** Phone calendars require an end, so an event without one is an hour long there. */
const MISSING_END_MS = 3_600_000

/** `endDay` is the last day of an event, not the day after. */
export type SyncedFields = {
  name: string | null
  allDay: boolean
  location: string | null
  link: string | null
  startsAt: string | null
  endsAt: string | null
  startDay: string | null
  endDay: string | null
}
export type SyncedField = keyof SyncedFields

export const SYNCED_FIELDS: readonly SyncedField[] = [
  'name',
  'allDay',
  'location',
  'link',
  'startsAt',
  'endsAt',
  'startDay',
  'endDay',
]

/** Milliseconds since 1970. The end is excluded. */
export type Span = { start: number; end: number }

export function normalizeFields<Fields extends Partial<SyncedFields>>(
  fields: Fields,
): Fields & SyncedFields {
  return {
    ...fields,
    name: fields.name === null ? null : normalName(fields.name ?? ''),
    allDay: fields.allDay === true,
    location: textOrNull(fields.location),
    link: textOrNull(fields.link),
    startsAt: normalInstant(fields.startsAt),
    endsAt: normalInstant(fields.endsAt),
    startDay: fields.startDay ?? null,
    endDay: fields.endDay ?? null,
  }
}

/** Expects normalized fields. A missing end equals an end one hour after the start. */
export function sameKeyValue(a: SyncedFields, b: SyncedFields, key: SyncedField): boolean {
  if (a[key] === b[key]) return true
  if (key !== 'endsAt' || a.allDay || b.allDay || a.startsAt !== b.startsAt) return false
  const start = a.startsAt === null ? null : storedInstant(a.startsAt)
  const end = a.endsAt ?? b.endsAt
  const isOneMissing = a.endsAt === null || b.endsAt === null
  return isOneMissing && start !== null && end === utcText(start + MISSING_END_MS)
}

/** Whether the library and the phone haven't agreed on any fields yet, as for a new copy. */
export function isEmptyBase(base: Partial<SyncedFields> | null | undefined): boolean {
  return (base?.name ?? base?.startsAt ?? base?.startDay ?? null) === null
}

export function fieldsSpan(fields: Partial<SyncedFields>, zone: string): Span | null {
  if (fields.allDay === true) return spanOfDays(fields.startDay, fields.endDay, zone)
  const start = fields.startsAt ? storedInstant(fields.startsAt) : null
  const end = fields.endsAt ? storedInstant(fields.endsAt) : null
  return start === null ? null : { start, end: Math.max(start, end ?? start) }
}

/** An event without a length overlaps if it starts in the range. */
export function spanOverlaps(span: Span, { from, to }: { from: number; to: number }): boolean {
  return span.start < to && (span.end > from || span.start >= from)
}

function spanOfDays(
  startDay: string | null | undefined,
  endDay: string | null | undefined,
  zone: string,
): Span | null {
  const lastDay = endDay ?? startDay
  if (!isDayKey(startDay) || !isDayKey(lastDay)) return null
  const start = startOfDay(startDay, zone)
  return { start, end: Math.max(start + 1, startOfDay(shiftDay(lastDay, 1), zone)) }
}

function normalName(name: string): string {
  const folded = name.replace(/\s+/g, ' ').trim()
  return cutText(folded, NAME_MAX_LENGTH).trim() || UNNAMED
}

function normalInstant(text: string | null | undefined): string | null {
  const instant = text ? storedInstant(text) : null
  return instant === null ? (text ?? null) : utcText(instant)
}

/** Stored fields come from other apps and may contain anything. */
function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value.trim() || null : null
}

function utcText(instant: number): string {
  return new Date(instant).toISOString()
}
