import { eventFieldsOf, FOLLOWED_FIELDS } from '@fendles/core/events/eventFields'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import {
  catchUpWithSeries,
  occurrencesAfterSeriesChange,
  repeatEndOf,
} from '@fendles/core/events/repeats/seriesFollowers'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import type { OperationContext } from './outcome'
import { type Thing, thingOf } from './thingOf'

/** Updates `repeat_until` and, unless the event is new, its stored occurrences. */
export function updateStoredOccurrences(
  { rows, now }: OperationContext,
  id: string,
  before?: Thing,
): void {
  if (before && before.kind !== 'event') return
  const after = thingOf(rows, id)
  if (after.kind !== 'event') return
  const series = eventFieldsOf(after)
  const end = repeatEndOf(series)
  if (end !== after.repeat_until) rows.update(things, id, { repeat_until: end })

  if (!before || series.repeatRule === null) return
  const occurrences = rows.where(things, Sql`"occurrence_of" = ?`, id)
  const change = { before: eventFieldsOf(before), after: series }
  const following = occurrencesAfterSeriesChange(change, occurrences.map(eventFieldsOf))
  rows.updateAll(
    things,
    following.map(({ id, columns }) => ({ ...columns, id, updated_at: now })),
  )
}

export function isDeletedSince(
  { rows, madeAt }: OperationContext,
  id: string | null = null,
): boolean {
  const deletedAt = rows.find(things, id ?? '')?.deleted_at
  return Boolean(deletedAt && deletedAt > madeAt)
}

/**
 * Updates the fields that an occurrence takes from its series. `knownTimes` are the times that the
 * series had on the device that created the occurrence.
 */
export function inheritFromSeries(
  { rows }: OperationContext,
  rowId: string,
  knownTimes?: EventTimes,
): void {
  const occurrence = eventFieldsOf(thingOf(rows, rowId))
  const series = rows.find(things, occurrence.occurrenceOf ?? '')
  if (!series) return
  rows.update(
    things,
    rowId,
    catchUpWithSeries(occurrence, { series: eventFieldsOf(series), knownTimes }),
  )
}

/**
 * The `overridden` fields of an occurrence after `change`. Another device may have changed the
 * stored list in the meantime, so this merges both lists. `replaced` is the list that this device knew.
 */
export function ownFieldsAfter({ overridden: stored }: Thing, change: ThingPatch) {
  const current = JSON.parse(stored) as string[]
  const { overridden: wanted, replacesOverridden: replaced = current } = change
  if (!wanted) return undefined
  return FOLLOWED_FIELDS.filter((field) => {
    const isNew = !replaced.includes(field) || Object.hasOwn(change, field)
    if (wanted.includes(field)) return current.includes(field) || isNew
    return current.includes(field) && !replaced.includes(field)
  })
}
