import { sixDigitTime } from '../../dates/rowTime'
import { columnsOf } from '../../schema/columnsOf'
import type { RowChanges } from '../../schema/rowTypes'
import { things } from '../../schema/things'
import { type EventFields, FOLLOWED_FIELDS } from '../eventFields'
import { type EventTimes, timesOf } from '../eventTimes'
import { repeatUntil } from './repeatUntil'
import { seriesChange } from './seriesChange'

// A device sends only the change of a repeating event itself. What follows from it, device and
// server each work out by these rules.

type Columns = RowChanges<typeof things>

/** The column that says when the last date of a repeating event has ended. */
export function repeatEndOf(series: EventFields): string | null {
  const end = series.repeatRule === null ? null : repeatUntil(series)
  return end && sixDigitTime(end)
}

/** What a change of a series does to the rows that some of its dates have. */
export function datesFollowing(
  { before, after }: Record<'before' | 'after', EventFields>,
  dates: readonly EventFields[],
): { id: string; columns: Columns }[] {
  const changes = Object.fromEntries(
    FOLLOWED_FIELDS.filter((field) => after[field] !== before[field]).map((field) => [
      field,
      after[field],
    ]),
  )
  const { rows } = seriesChange(before, changes, dates)
  return rows.map((date) => ({ id: date.id, columns: columnsFollowing(date) }))
}

/**
 * What a date has yet to take from its series: where somebody made it who knew older times of the
 * series, or gave up what it had of its own.
 */
export function dateCatchingUp(
  date: EventFields,
  { series, knownTimes = series }: { series: EventFields; knownTimes?: EventTimes },
): Columns {
  const before = { ...series, ...timesOf(knownTimes) }
  const [changed = date] = seriesChange(before, followed(series), [date]).rows
  return columnsFollowing(changed)
}

function columnsFollowing(date: EventFields): Columns {
  return columnsOf(things, { ...followed(date), occurrenceStart: date.occurrenceStart })
}

function followed({ name, venueEntityId, ...event }: EventFields) {
  return { ...timesOf(event), name, venueEntityId }
}
