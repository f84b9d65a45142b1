import { eventFieldsOf } from '@fendles/core/events/eventFields'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { things } from '@fendles/core/schema/things'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'
import { changedFacts, type EventFacts, factsAfter } from './eventFacts'
import { EventRuleError } from './eventRuleError'
import { liveEvent } from './liveEvent'
import { releaseFields } from './releaseFields'
import type { SeriesUndo } from './restoreSeries'
import { liveSeries, plannedDate, type SeriesDate, storedDate, storedDatesOf } from './seriesDates'
import { seriesTimesAfter } from './seriesTimes'
import { type EventChange, factsOf, updateEvent } from './updateEvent'

type EventRow = StoredRow<typeof things>

/** `before` and `after` are those of the date from which the series was changed. */
type SeriesChange = Omit<EventChange, 'opId'> & {
  /** That date by its new start. */
  movedTo: SeriesDate
  undo: SeriesUndo
}

/**
 * Changes a repeating event from one of its dates: `changes` is what is to be new there. The others
 * get the same name, place and fendle, and a new time moves them by as many days and to the same
 * time of day.
 */
export async function updateSeries(
  ctx: WriteContext,
  { date, changes }: { date: SeriesDate; changes: Partial<EventFacts> },
): Promise<SeriesChange> {
  const { tx } = ctx
  const { seriesId } = date
  const { shiftOccurrences, timesInTermsOf } = await loadRepeatEngine()
  const series = await liveSeries(tx, seriesId)
  const { stored, planned, now } = await dateAsSeen(tx, series, date)
  const times = changes.times && timesInTermsOf(now.times, changes.times)
  const wanted = factsAfter(now, { ...changes, times })
  const after = changedFacts(now, wanted)

  const move = after.times && { planned, now: now.times, wanted: after.times }
  const seriesTimes = move && (await seriesTimesAfter(eventFieldsOf(series), move))

  const dates = await storedDatesOf(tx, seriesId)
  const ofSeries = { eventId: seriesId, changes: { ...after, times: seriesTimes } }
  const changed = await updateEvent(ctx, ofSeries)
  const filing = stored && (await changeStoredDate(ctx, stored.id, after))

  const seriesAfter = eventFieldsOf(await liveSeries(tx, seriesId))
  const [movedTo = date] = shiftOccurrences(eventFieldsOf(series), seriesAfter, [date])
  return {
    before: changedFacts(wanted, now),
    after,
    movedTo,
    undo: {
      seriesId,
      before: changed.before,
      after: changed.after,
      dates: await withoutUnchanged(tx, seriesId, dates),
      filing,
    },
  }
}

async function withoutUnchanged(tx: LibraryReader, seriesId: string, dates: readonly EventRow[]) {
  const unchanged = new Set((await storedDatesOf(tx, seriesId)).map((row) => JSON.stringify(row)))
  return dates.filter((row) => !unchanged.has(JSON.stringify(row)))
}

type DateSeen = {
  /** The date's row, if it has one. */
  stored: EventRow | null
  planned: EventTimes | null
  now: EventFacts
}

async function dateAsSeen(
  tx: LibraryReader,
  series: EventRow,
  date: SeriesDate,
): Promise<DateSeen> {
  const stored = await storedDate(tx, date)
  const planned = (await plannedDate(date, series))?.times ?? null
  const ofSeries = await factsOf(tx, series)
  if (!stored) {
    if (!planned) throw new EventRuleError('That date is not here any more.')
    return { stored, planned, now: { ...ofSeries, times: planned } }
  }
  const own = await factsOf(tx, stored)
  const { location, fendleId } = ofSeries
  const now = { ...own, location: own.location ?? location, fendleId: own.fendleId ?? fendleId }
  return { stored, planned, now }
}

/**
 * The date itself may have a name, time, place or fendle of its own, which the series leaves alone.
 * But the person changed that date. Gives the filing of its own that it had.
 */
async function changeStoredDate(
  ctx: WriteContext,
  dateId: ThingId,
  { name, times, placeId, fendleId }: Partial<EventFacts>,
): Promise<SeriesUndo['filing']> {
  const { overridden } = eventFieldsOf(await liveEvent(ctx.tx, dateId))
  const hasOwn = (...fields: string[]) => fields.some((field) => overridden.includes(field))
  const changes = {
    name: hasOwn('name') ? name : undefined,
    times: hasOwn('startsAt', 'endsAt') ? times : undefined,
    placeId: hasOwn('venueEntityId') ? placeId : undefined,
    // From now on it is where its series is.
    fendleId: fendleId === undefined ? undefined : null,
  }
  const { before } = await updateEvent(ctx, { eventId: dateId, changes })
  await releaseFields(ctx, dateId)
  return before.fendleId ? { thingId: dateId, fendleId: before.fendleId } : null
}
