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
import { seriesTimesAfter } from './seriesTimes'
import {
  liveSeries,
  type OccurrenceRef,
  plannedOccurrence,
  storedOccurrence,
  storedOccurrencesOf,
} from './storedOccurrences'
import type { SeriesUndo } from './undoSeriesChange'
import { factsOf, updateEvent } from './updateEvent'

type EventRow = StoredRow<typeof things>

type SeriesChange = {
  /** What changed in the occurrence that the person edited. */
  after: Partial<EventFacts>
  undo: SeriesUndo
}

/**
 * Applies an edit of one occurrence to its whole series. If the edited occurrence moves, the others
 * move by the same number of days, to the same time of day. Occurrences with their own name, time
 * or place keep it.
 */
export async function updateSeries(
  ctx: WriteContext,
  { ref, changes }: { ref: OccurrenceRef; changes: Partial<EventFacts> },
): Promise<SeriesChange> {
  const { tx } = ctx
  const { seriesId } = ref
  const { convertToEventZone } = await loadRepeatEngine()
  const series = await liveSeries(tx, seriesId)
  const { stored, planned, current } = await readEditedOccurrence(tx, series, ref)
  const times = changes.times && convertToEventZone(current.times, changes.times)
  const after = changedFacts(current, factsAfter(current, { ...changes, times }))

  const move = after.times && { planned, current: current.times, wanted: after.times }
  const seriesTimes = move && (await seriesTimesAfter(eventFieldsOf(series), move))

  const occurrences = await storedOccurrencesOf(tx, seriesId)
  const ofSeries = { eventId: seriesId, changes: { ...after, times: seriesTimes } }
  const changed = await updateEvent(ctx, ofSeries)
  const filing = stored && (await changeStoredOccurrence(ctx, stored.id, after))
  return {
    after,
    undo: {
      seriesId,
      before: changed.before,
      after: changed.after,
      occurrences: await withoutUnchanged(tx, seriesId, occurrences),
      filing,
    },
  }
}

async function withoutUnchanged(
  tx: LibraryReader,
  seriesId: string,
  occurrences: readonly EventRow[],
) {
  const unchanged = new Set(
    (await storedOccurrencesOf(tx, seriesId)).map((row) => JSON.stringify(row)),
  )
  return occurrences.filter((row) => !unchanged.has(JSON.stringify(row)))
}

type EditedOccurrence = {
  stored: EventRow | null
  planned: EventTimes | null
  current: EventFacts
}

async function readEditedOccurrence(
  tx: LibraryReader,
  series: EventRow,
  ref: OccurrenceRef,
): Promise<EditedOccurrence> {
  const stored = await storedOccurrence(tx, ref)
  const planned = (await plannedOccurrence(ref, series))?.times ?? null
  const ofSeries = await factsOf(tx, series)
  if (!stored) {
    if (!planned) throw new EventRuleError('That date is not here any more.')
    return { stored, planned, current: { ...ofSeries, times: planned } }
  }
  const ofOccurrence = await factsOf(tx, stored)
  const { location, fendleId } = ofSeries
  const current = {
    ...ofOccurrence,
    location: ofOccurrence.location ?? location,
    fendleId: ofOccurrence.fendleId ?? fendleId,
  }
  return { stored, planned, current }
}

/**
 * Changes the edited occurrence's own name, time or place, which don't follow the series.
 * Returns the fendle from which the occurrence was removed, if any.
 */
async function changeStoredOccurrence(
  ctx: WriteContext,
  rowId: ThingId,
  { name, times, placeId, fendleId }: Partial<EventFacts>,
): Promise<SeriesUndo['filing']> {
  const { overridden } = eventFieldsOf(await liveEvent(ctx.tx, rowId))
  const hasOwn = (...fields: string[]) => fields.some((field) => overridden.includes(field))
  const changes = {
    name: hasOwn('name') ? name : undefined,
    times: hasOwn('startsAt', 'endsAt') ? times : undefined,
    placeId: hasOwn('venueEntityId') ? placeId : undefined,
    // From now on, the occurrence is on the fendle of its series.
    fendleId: fendleId === undefined ? undefined : null,
  }
  const { before } = await updateEvent(ctx, { eventId: rowId, changes })
  await removeUnneededOverrides(ctx, rowId)
  return before.fendleId ? { thingId: rowId, fendleId: before.fendleId } : null
}
