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

/** A date of a repeating event, identified by its original start. */
export type SeriesDate = { seriesId: ThingId; occurrenceStart: string }

/** Creates a row for a date, so that it can differ from its series. */
export async function ensureDate(ctx: WriteContext, date: SeriesDate): Promise<ThingId> {
  const { seriesId, occurrenceStart } = date
  const stored = await storedDate(ctx.tx, date)
  if (stored) return stored.id
  const series = await liveSeries(ctx.tx, seriesId)
  const planned = await plannedDate(date, series, await storedDatesOf(ctx.tx, seriesId))
  if (!planned) throw new EventRuleError('That date is not here.')

  const { id, times } = planned
  const { name, venue_entity_id: venueEntityId } = series
  // Set `overridden` and `hiddenInFendles` explicitly. Otherwise, a deleted row of this date would come back with its
  // old values.
  await addEventRow(ctx, {
    id,
    name,
    ...times,
    venueEntityId,
    occurrenceOf: seriesId,
    occurrenceStart,
    overridden: [],
    hiddenInFendles: false,
    seriesTimes: timesOf(eventFieldsOf(series)),
  })
  return id
}

export async function liveSeries(tx: LibraryReader, id: string): Promise<EventRow> {
  const event = await liveEvent(tx, id)
  if (event.repeat_rule !== null) return event
  throw new EventRuleError('That repeating event is not here.')
}

export function storedDatesOf(tx: LibraryReader, seriesId: string): Promise<EventRow[]> {
  return tx.getAll<EventRow>(
    Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE occurrence_of = ? AND deleted_at IS NULL ORDER BY id`,
    [seriesId],
  )
}

/** If a date has several rows, returns the first, which is the one shown. */
export function storedDate(
  tx: LibraryReader,
  { seriesId, occurrenceStart }: SeriesDate,
): Promise<EventRow | null> {
  return tx.get<EventRow>(
    Sql`SELECT * FROM ${quoteIdent(things.name)}
    WHERE occurrence_of = ? AND occurrence_start = ? AND deleted_at IS NULL ORDER BY id`,
    [seriesId, occurrenceStart],
  )
}

/** A date as the series schedules it, and the id for its row. Null if the series has no such date. */
export async function plannedDate(
  { occurrenceStart }: SeriesDate,
  series: EventRow,
  storedDates: readonly EventRow[] = [],
): Promise<{ id: ThingId; times: EventTimes } | null> {
  const { eventDatesInRange } = await loadRepeatEngine()
  const day = occurrenceStart.slice(0, 10)
  const dates = eventDatesInRange({
    rows: [series, ...storedDates].map(eventFieldsOf),
    fromDay: shiftDay(day, -1),
    toDay: shiftDay(day, 1),
    viewerZone: series.timezone ?? 'UTC',
  })
  const date = dates.find((found) => found.occurrenceStart === occurrenceStart)
  return date ? { id: date.id, times: timesOf(date) } : null
}
