/*
 * Finds the row of a thing, or ends the operation by throwing a not-found `Refusal`, so callers
 * don't have to handle a missing row. The message is the one that kind changes use.
 */
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { kindChangeRefusalMessage } from '@fendles/core/things/kindChange'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { Refusal } from './outcome'

export type Thing = StoredRow<typeof things>

/** Also returns deleted things. */
export function thingOf(rows: AccountRows, id: string): Thing {
  const thing = rows.find(things, id)
  if (thing) return thing
  throw new Refusal(NOT_FOUND_CODE, kindChangeRefusalMessage({ code: 'not_found' }))
}
