import type { Table } from '@fendles/core/schema/defineTable'
import { NOT_ALLOWED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { Refusal } from './outcome'

/**
 * Refuses an id that already belongs to somebody else's row. Devices generate the ids of new notes and fendles. A
 * second row with the id of a shared one would block other people's access to it.
 */
export function refuseTakenId(rows: AccountRows, table: Table, id: string): void {
  if (!rows.isTaken(table, id)) return
  throw new Refusal(NOT_ALLOWED_CODE, 'This is in somebody else’s library.')
}
