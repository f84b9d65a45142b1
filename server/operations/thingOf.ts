import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { kindChangeRefusalMessage } from '@fendles/core/things/kindChange'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { Refusal } from './outcome'

export type Thing = StoredRow<typeof things>

/** The thing that an operation is about, deleted or not. */
export function thingOf(rows: AccountRows, id: string): Thing {
  const thing = findThing(rows, id)
  if (thing) return thing
  throw new Refusal(NOT_FOUND_CODE, kindChangeRefusalMessage({ code: 'not_found' }))
}

/** The row of a date that had to give way to another one goes on with that. */
export function findThing(rows: AccountRows, id: string): Thing | undefined {
  const thing = rows.find(things, id)
  return thing?.deleted_at ? (otherRowOfDate(rows, thing) ?? thing) : thing
}

/**
 * The other row that a date of a series has, if any: devices that know the series by other times
 * give its dates rows with other ids.
 */
export function otherRowOfDate(rows: AccountRows, date: Thing): Thing | undefined {
  const { id, occurrence_of: seriesId, occurrence_start: start } = date
  if (seriesId === null) return undefined
  const sameDate = `"occurrence_of" = ? AND "occurrence_start" = ? AND "id" <> ?
    AND "deleted_at" IS NULL`
  return rows.where(things, sameDate, seriesId, start, id)[0]
}
