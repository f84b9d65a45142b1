import { sixDigitTime } from '../../dates/rowTime'
import type { ThingId } from '../../ids/recordId'
import { columnsOf } from '../../schema/columnsOf'
import type { RowChanges } from '../../schema/rowTypes'
import { things } from '../../schema/things'
import { type EventFields, FOLLOWED_FIELDS } from '../eventFields'
import { type EventTimes, timesOf } from '../eventTimes'
import { computeRepeatUntil } from './computeRepeatUntil'
import { seriesChange } from './seriesChange'

// When a repeating event (`series`) changes, its stored `occurrences` change too. The device and
// the server both use these functions for that, so the device only sends the change to the series.

type Columns = RowChanges<typeof things>

export function repeatEndOf(series: EventFields): string | null {
  const end = series.repeatRule === null ? null : computeRepeatUntil(series)
  return end && sixDigitTime(end)
}

export function occurrencesAfterSeriesChange(
  { before, after }: Record<'before' | 'after', EventFields>,
  occurrences: readonly EventFields[],
): { id: ThingId; columns: Columns }[] {
  const changes = Object.fromEntries(
    FOLLOWED_FIELDS.filter((field) => after[field] !== before[field]).map((field) => [
      field,
      after[field],
    ]),
  )
  return seriesChange(before, changes, occurrences).map((row) => ({
    id: row.id,
    columns: followedColumns(row),
  }))
}

/**
 * The changes that make an occurrence match its series again, for example if a device created the
 * occurrence before it knew of a change to the series. `knownTimes` are the times that the series
 * had on that device.
 */
export function catchUpWithSeries(
  occurrence: EventFields,
  { series, knownTimes = series }: { series: EventFields; knownTimes?: EventTimes },
): Columns {
  const before = { ...series, ...timesOf(knownTimes) }
  const [changed = occurrence] = seriesChange(before, followedFields(series), [occurrence])
  return followedColumns(changed)
}

function followedColumns(row: EventFields): Columns {
  return columnsOf(things, { ...followedFields(row), occurrenceStart: row.occurrenceStart })
}

function followedFields({ name, venueEntityId, ...event }: EventFields) {
  return { ...timesOf(event), name, venueEntityId }
}
