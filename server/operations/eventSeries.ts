import { sixDigitTime } from '@fendles/core/dates/rowTime'
import { repeatUntil } from '@fendles/core/events/repeats/repeatUntil'
import { seriesChange } from '@fendles/core/events/repeats/seriesChange'
import { things } from '@fendles/core/schema/things'
import type { OperationContext } from './outcome'
import { type Thing, thingOf } from './thingOf'

const FOLLOWED_FIELDS = [
  'name',
  'startsAt',
  'endsAt',
  'allDay',
  'timezone',
  'venueEntityId',
] as const

/**
 * A device sends only the change of a repeating event itself. What follows from it, the dates that
 * have rows of their own and the day the repeat ends, each side works out by the same rules.
 */
export function followSeries({ rows, now }: OperationContext, id: string, before?: Thing): void {
  const after = thingOf(rows, id)
  if (after.kind !== 'event') return
  const series = eventOf(after)
  const lastEnd = series.repeatRule === null ? null : repeatUntil(series)
  const until = lastEnd && sixDigitTime(lastEnd)
  if (until !== after.repeat_until) rows.update(things, id, { repeat_until: until })

  if (!before || series.repeatRule === null) return
  const old = eventOf(before)
  const changes = Object.fromEntries(
    FOLLOWED_FIELDS.filter((field) => series[field] !== old[field]).map((field) => [
      field,
      series[field],
    ]),
  )
  const dates = rows.where(things, '"occurrence_of" = ?', id).map(eventOf)
  for (const date of seriesChange(old, changes, dates).rows) {
    rows.update(things, date.id, {
      name: date.name,
      starts_at: date.startsAt && sixDigitTime(date.startsAt),
      ends_at: date.endsAt && sixDigitTime(date.endsAt),
      all_day: date.allDay,
      timezone: date.timezone,
      venue_entity_id: date.venueEntityId,
      occurrence_start: date.occurrenceStart,
      updated_at: now,
    })
  }
}

function eventOf(row: Thing) {
  return {
    id: row.id,
    name: row.name,
    startsAt: row.starts_at,
    endsAt: row.ends_at,
    allDay: row.all_day === 1,
    timezone: row.timezone,
    venueEntityId: row.venue_entity_id,
    repeatRule: row.repeat_rule,
    repeatUntil: row.repeat_until,
    occurrenceOf: row.occurrence_of,
    occurrenceStart: row.occurrence_start,
    overridden: JSON.parse(row.overridden) as string[],
  }
}
