import { eventFieldsOf } from '@fendles/core/events/eventFields'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import {
  dateCatchingUp,
  datesFollowing,
  repeatEndOf,
} from '@fendles/core/events/repeats/seriesFollowers'
import { things } from '@fendles/core/schema/things'
import type { OperationContext } from './outcome'
import { otherRowOfDate, type Thing, thingOf } from './thingOf'

/** Brings the end of a repeating event and its stored dates after a change of the event itself. */
export function followSeries({ rows, now }: OperationContext, id: string, before?: Thing): void {
  const after = thingOf(rows, id)
  if (after.kind !== 'event') return
  const series = eventFieldsOf(after)
  const end = repeatEndOf(series)
  if (end !== after.repeat_until) rows.update(things, id, { repeat_until: end })

  if (!before || series.repeatRule === null) return
  const dates = rows.where(things, '"occurrence_of" = ?', id).map(eventFieldsOf)
  const change = { before: eventFieldsOf(before), after: series }
  for (const { id: dateId, columns } of datesFollowing(change, dates)) {
    rows.update(things, dateId, { ...columns, updated_at: now })
  }
}

/** Whether an event, a date or its series, was deleted after the device made its change. */
export function isDeletedSince(
  { rows, madeAt }: OperationContext,
  id: string | null = null,
): boolean {
  const deletedAt = rows.find(things, id ?? '')?.deleted_at
  return Boolean(deletedAt && deletedAt > madeAt)
}

/**
 * Puts a new date where its series has it by now. If that date has a row already, the new one gives
 * way to it.
 */
export function catchUpWithSeries(
  { rows, now }: OperationContext,
  dateId: string,
  knownTimes: EventTimes,
): void {
  const date = eventFieldsOf(thingOf(rows, dateId))
  const series = rows.find(things, date.occurrenceOf ?? '')
  if (!series) return
  const known = { series: eventFieldsOf(series), knownTimes }
  rows.update(things, dateId, dateCatchingUp(date, known))
  const isRedundant = otherRowOfDate(rows, thingOf(rows, dateId)) !== undefined
  if (isRedundant) rows.update(things, dateId, { deleted_at: now, updated_at: now })
}

/** The fields that a date has of its own. Several devices may each have changed some of them. */
export function ownFieldsAfter(
  { overridden: stored }: Thing,
  { overridden: wanted, replacesOverridden }: Partial<OwnFields>,
): string[] | undefined {
  const current = JSON.parse(stored) as string[]
  const known = replacesOverridden ?? current
  return (
    wanted && [
      ...wanted.filter((field) => current.includes(field) || !known.includes(field)),
      ...current.filter((field) => !wanted.includes(field) && !known.includes(field)),
    ]
  )
}

type OwnFields = Record<'overridden' | 'replacesOverridden', string[]>
