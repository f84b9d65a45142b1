import { groupBy } from '../../values/groupBy'
import { fieldsSpan, isEmptyBase, normalizeFields, type SyncedFields } from './calendarFields'

/**
 * Occurrences count as moved equally far if the distances differ by at most two hours, because
 * daylight saving time may begin or end between them.
 */
const MAX_SHIFT_DIFFERENCE_MS = 7_200_000
const MIN_EQUAL_SHIFTS = 3
const MIN_TOLERANCE_MS = 60_000
/**
 * Series with more pairs of old and new occurrences aren't matched, because comparing them would
 * take too long.
 */
const MAX_PAIRS = 250_000

export type SeriesLink = {
  linkId: string
  calendarId: string
  seriesId: string | null
  base: Partial<SyncedFields> | null
  libraryFields: Partial<SyncedFields>
}
export type SeriesPhoneEvent = {
  calendarId: string
  seriesId: string | null
  fields: Partial<SyncedFields>
}
type Occurrence<Source> = { start: number; allDay: boolean; source: Source }
type Shift = { shift: number; tolerance: number }

/**
 * When a series is moved on the phone, the phone replaces its events, so our links to the old
 * events break. Maps the `linkId` of each of these `links` to its new event. Links without a clear
 * match are left out.
 */
export function matchMovedSeries<Link extends SeriesLink, Found extends SeriesPhoneEvent>(
  links: readonly Link[],
  phoneEvents: readonly Found[],
): Map<string, Found> {
  const pairs = new Map<string, Found>()
  const seriesLinks = links.filter(({ seriesId }) => seriesId !== null)
  const seriesEvents = phoneEvents.filter(({ seriesId }) => seriesId !== null)
  const pair = (gone: readonly Link[], fresh: readonly Found[]) => {
    const goneOccurrences = gone.flatMap((link) => occurrenceOf(fieldsOnPhone(link), link))
    const freshOccurrences = fresh.flatMap((event) => occurrenceOf(event.fields, event))
    const shift = agreedShift(goneOccurrences, freshOccurrences)
    if (shift) pairByShift(goneOccurrences, freshOccurrences, shift, pairs)
  }

  const eventsBySeries = groupBy(seriesEvents, seriesKeyOf)
  for (const [key, gone] of groupBy(seriesLinks, seriesKeyOf)) {
    pair(gone, eventsBySeries.get(key) ?? [])
  }
  // Some phones recreate a series as a new one with the same title.
  const unmatched = seriesLinks.filter(({ linkId }) => !pairs.has(linkId))
  for (const [key, gone] of groupBy(unmatched, (link) => titleKeyOf(link, fieldsOnPhone(link)))) {
    const matched = new Set(pairs.values())
    const oldSeries = new Set(gone.map(({ seriesId }) => seriesId))
    const fresh = seriesEvents.filter(
      (event) =>
        !matched.has(event) &&
        !oldSeries.has(event.seriesId) &&
        titleKeyOf(event, event.fields) === key,
    )
    pair(gone, fresh)
  }
  return pairs
}

function seriesKeyOf({ calendarId, seriesId }: SeriesLink | SeriesPhoneEvent): string {
  return `${calendarId}|${seriesId}`
}

/** How far most of the occurrences moved, or null if that is unclear. */
function agreedShift(
  gone: readonly Occurrence<unknown>[],
  fresh: readonly Occurrence<unknown>[],
): Shift | null {
  if (gone.length * fresh.length > MAX_PAIRS) return null
  const shifts = gone
    .flatMap((old) =>
      fresh.filter(({ allDay }) => allDay === old.allDay).map(({ start }) => start - old.start),
    )
    .sort((a, b) => a - b)
  const windows = windowsOf(shifts)
  const best = windows.reduce((most, { count }) => Math.max(most, count), 0)
  if (best < MIN_EQUAL_SHIFTS || best * 2 < Math.max(gone.length, fresh.length)) return null
  const groups: { low: number; high: number }[] = []
  for (const { low, high, count } of windows) {
    const last = groups.at(-1)
    if (count < best) continue
    if (last && low - last.low <= MAX_SHIFT_DIFFERENCE_MS) last.high = Math.max(last.high, high)
    else groups.push({ low, high })
  }
  const [nearest, next] = groups
    .map(({ low, high }) => ({
      shift: (low + high) / 2,
      tolerance: Math.max(MIN_TOLERANCE_MS, (high - low) / 2),
    }))
    .sort((a, b) => Math.abs(a.shift) - Math.abs(b.shift))
  const isClear = nearest && (!next || Math.abs(nearest.shift) * 4 <= Math.abs(next.shift))
  return isClear ? nearest : null
}

function pairByShift<Found>(
  gone: readonly Occurrence<{ linkId: string }>[],
  fresh: readonly Occurrence<Found>[],
  { shift, tolerance }: Shift,
  pairs: Map<string, Found>,
) {
  const free = new Set(fresh)
  for (const old of [...gone].sort((a, b) => a.start - b.start)) {
    let nearest: { distance: number; occurrence: Occurrence<Found> } | null = null
    for (const occurrence of free) {
      const distance = Math.abs(occurrence.start - old.start - shift)
      const isNear = distance <= (old.allDay ? 0 : tolerance)
      if (occurrence.allDay !== old.allDay || !isNear) continue
      if (!nearest || distance < nearest.distance) nearest = { distance, occurrence }
    }
    if (!nearest) continue
    free.delete(nearest.occurrence)
    pairs.set(old.source.linkId, nearest.occurrence.source)
  }
}

/**
 * For each of the sorted `shifts`, counts how many are up to two hours larger, including itself.
 * For 1, 2 and 9 hours, the counts are 2, 1 and 1.
 */
function windowsOf(shifts: readonly number[]): { low: number; high: number; count: number }[] {
  let end = 0
  return shifts.map((low, index) => {
    while ((shifts[end + 1] ?? Number.POSITIVE_INFINITY) - low <= MAX_SHIFT_DIFFERENCE_MS) end += 1
    return { low, high: shifts[end] ?? low, count: end - index + 1 }
  })
}

/** The fields the phone's event has, or will have once pending writes arrive. */
export function fieldsOnPhone({ base, libraryFields }: SeriesLink): Partial<SyncedFields> {
  return base === null || isEmptyBase(base) ? libraryFields : base
}

function titleKeyOf({ calendarId }: { calendarId: string }, fields: Partial<SyncedFields>): string {
  return `${calendarId}|${normalizeFields(fields).name ?? ''}`
}

function occurrenceOf<Source>(fields: Partial<SyncedFields>, source: Source): Occurrence<Source>[] {
  // Use UTC for all-day events, so that daylight saving time doesn't affect how far they moved.
  const span = fieldsSpan(fields, 'UTC')
  return span ? [{ start: span.start, allDay: fields.allDay === true, source }] : []
}
