import { shiftDay } from '@fendles/core/dates/dayKeys'
import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { type EventTimes, timesOf } from '@fendles/core/events/eventTimes'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'
import { addEventRow } from './addEventRow'
import { EventRuleError } from './eventRuleError'
import { liveEvent } from './liveEvent'

type EventRow = StoredRow<typeof things>

/** One occurrence of a repeating event, identified by its original start. */
export type OccurrenceRef = { seriesId: ThingId; occurrenceStart: string }

/** Creates a row for an occurrence, so that it can differ from its series. */
export async function ensureOccurrenceRow(ctx: WriteContext, ref: OccurrenceRef): Promise<ThingId> {
  const { seriesId, occurrenceStart } = ref
  const stored = await storedOccurrence(ctx.tx, ref)
  if (stored) return stored.id
  const series = await liveSeries(ctx.tx, seriesId)
  const planned = await plannedOccurrence(ref, series, await storedOccurrencesOf(ctx.tx, seriesId))
  if (!planned) throw new EventRuleError('That date is not here.')

  const { id, times } = planned
  const { name, venue_entity_id: venueEntityId } = series
  // Set `overridden` and `hiddenInFendles` explicitly. Otherwise, a deleted row of this occurrence
  // would come back with its old values.
  await addEventRow(ctx, {
    id,
    name,
    ...times,
    venueEntityId,
    occurrenceOf: seriesId,
    occurrenceStart,
    overridden: [],
    hiddenInFendles: false,
    // If the series has moved in the meantime, the server moves the occurrence too.
    seriesTimes: timesOf(eventFieldsOf(series)),
  })
  return id
}

export async function liveSeries(tx: LibraryReader, id: string): Promise<EventRow> {
  const event = await liveEvent(tx, id)
  if (event.repeat_rule !== null) return event
  throw new EventRuleError('That repeating event is not here.')
}

export function storedOccurrencesOf(tx: LibraryReader, seriesId: string): Promise<EventRow[]> {
  return tx.getAll<EventRow>(
    Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE occurrence_of = ? AND deleted_at IS NULL ORDER BY id`,
    [seriesId],
  )
}

/** If an occurrence has several rows, returns the first, which is the one shown. */
export function storedOccurrence(
  tx: LibraryReader,
  { seriesId, occurrenceStart }: OccurrenceRef,
): Promise<EventRow | null> {
  return tx.get<EventRow>(
    Sql`SELECT * FROM ${quoteIdent(things.name)}
    WHERE occurrence_of = ? AND occurrence_start = ? AND deleted_at IS NULL ORDER BY id`,
    [seriesId, occurrenceStart],
  )
}

/** An occurrence's scheduled times and row id. Null if the series has no such occurrence. */
export async function plannedOccurrence(
  { occurrenceStart }: OccurrenceRef,
  series: EventRow,
  storedOccurrences: readonly EventRow[] = [],
): Promise<{ id: ThingId; times: EventTimes } | null> {
  const { occurrencesInRange } = await loadRepeatEngine()
  const day = occurrenceStart.slice(0, 10)
  const occurrences = occurrencesInRange({
    rows: [series, ...storedOccurrences].map(eventFieldsOf),
    fromDay: shiftDay(day, -1),
    toDay: shiftDay(day, 1),
    viewerZone: series.timezone ?? 'UTC',
  })
  const planned = occurrences.find((one) => one.occurrenceStart === occurrenceStart)
  return planned ? { id: planned.id, times: timesOf(planned) } : null
}
