import type { Table } from '@fendles/core/schema/defineTable'
import { NOT_ALLOWED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { Refusal } from './outcome'

/**
 * Refuses to make or delete what is somebody else's. Devices make the ids of new notes and fendles: a
 * second one with the id of a shared one would stand between that and its people.
 */
export function refuseTakenId(rows: AccountRows, table: Table, id: string): void {
  if (!rows.isTaken(table, id)) return
  throw new Refusal(NOT_ALLOWED_CODE, 'This is in somebody else’s library.')
}
