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
  return seriesChange(before, changes, dates).rows.map((date) => {
    const { id, name, venueEntityId, occurrenceStart } = date
    const fields = { ...timesOf(date), name, venueEntityId, occurrenceStart }
    return { id, columns: columnsOf(things, fields) }
  })
}

/** What a date still has to follow when it was made by somebody who knew older times of its series. */
export function dateCatchingUp(
  date: EventFields,
  { series, knownTimes }: { series: EventFields; knownTimes: EventTimes },
): Columns {
  const { name, venueEntityId } = date
  const before = { ...series, ...knownTimes, name, venueEntityId }
  return datesFollowing({ before, after: series }, [date])[0]?.columns ?? {}
}
