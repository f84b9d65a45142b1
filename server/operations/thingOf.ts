import { entities } from '@fendles/client/schema/entities'
import type { StoredRow } from '@fendles/client/schema/rowTypes'
import { kindChangeRefusalMessage } from '@fendles/core/things/kindChange'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { Refusal } from './outcome'

export type Thing = StoredRow<typeof entities>

/** The thing that an operation is about, deleted or not. */
export function thingOf(rows: AccountRows, id: string): Thing {
  const thing = rows.find(entities, id)
  if (thing) return thing
  throw new Refusal(NOT_FOUND_CODE, kindChangeRefusalMessage({ code: 'not_found' }))
}
