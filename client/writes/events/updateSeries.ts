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
import { removeUnneededOverrides } from './removeUnneededOverrides'
import { liveSeries, plannedDate, type SeriesDate, storedDate, storedDatesOf } from './seriesDates'
import { seriesTimesAfter } from './seriesTimes'
import type { SeriesUndo } from './undoSeriesChange'
import { type EventChange, factsOf, updateEvent } from './updateEvent'

type EventRow = StoredRow<typeof things>

/** `before` and `after` describe the occurrence that the person edited. */
type SeriesChange = Omit<EventChange, 'opId'> & {
  /** The edited date, identified by its new start. */
  movedTo: SeriesDate
  undo: SeriesUndo
}

/**
 * Applies an edit of one occurrence to its whole series. If the edited occurrence moves, the others
 * move by the same number of days, to the same time of day. Occurrences with their own name, time
 * or place keep it.
 */
export async function updateSeries(
  ctx: WriteContext,
  { date, changes }: { date: SeriesDate; changes: Partial<EventFacts> },
): Promise<SeriesChange> {
  const { tx } = ctx
  const { seriesId } = date
  const { shiftOccurrences, convertToEventZone } = await loadRepeatEngine()
  const series = await liveSeries(tx, seriesId)
  const { stored, planned, current } = await readEditedDate(tx, series, date)
  const times = changes.times && convertToEventZone(current.times, changes.times)
  const newFacts = factsAfter(current, { ...changes, times })
  const after = changedFacts(current, newFacts)

  const move = after.times && { planned, current: current.times, wanted: after.times }
  const seriesTimes = move && (await seriesTimesAfter(eventFieldsOf(series), move))

  const dates = await storedDatesOf(tx, seriesId)
  const ofSeries = { eventId: seriesId, changes: { ...after, times: seriesTimes } }
  const changed = await updateEvent(ctx, ofSeries)
  const filing = stored && (await changeStoredDate(ctx, stored.id, after))

  const seriesAfter = eventFieldsOf(await liveSeries(tx, seriesId))
  const [movedTo = date] = shiftOccurrences(eventFieldsOf(series), seriesAfter, [date])
  return {
    before: changedFacts(newFacts, current),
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

type EditedDate = {
  stored: EventRow | null
  planned: EventTimes | null
  current: EventFacts
}

async function readEditedDate(
  tx: LibraryReader,
  series: EventRow,
  date: SeriesDate,
): Promise<EditedDate> {
  const stored = await storedDate(tx, date)
  const planned = (await plannedDate(date, series))?.times ?? null
  const ofSeries = await factsOf(tx, series)
  if (!stored) {
    if (!planned) throw new EventRuleError('That date is not here any more.')
    return { stored, planned, current: { ...ofSeries, times: planned } }
  }
  const ofDate = await factsOf(tx, stored)
  const { location, fendleId } = ofSeries
  const current = {
    ...ofDate,
    location: ofDate.location ?? location,
    fendleId: ofDate.fendleId ?? fendleId,
  }
  return { stored, planned, current }
}

/**
 * Changes the edited occurrence's own name, time or place, which don't follow the series.
 * Returns the fendle from which the occurrence was removed, if any.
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
    // From now on, the occurrence is on the fendle of its series.
    fendleId: fendleId === undefined ? undefined : null,
  }
  const { before } = await updateEvent(ctx, { eventId: dateId, changes })
  await removeUnneededOverrides(ctx, dateId)
  return before.fendleId ? { thingId: dateId, fendleId: before.fendleId } : null
}
