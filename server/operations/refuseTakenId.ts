import type { Table } from '@fendles/core/schema/defineTable'
import { NOT_ALLOWED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { Refusal } from './outcome'

/**
 * Refuses an id that already belongs to somebody else's note or fendle. If that note or fendle is
 * shared with this account, a new row with the same id would hide it.
 */
export function refuseTakenId(rows: AccountRows, table: Table, id: string): void {
  if (!rows.isTaken(table, id)) return
  throw new Refusal(NOT_ALLOWED_CODE, 'This is in somebody else’s library.')
}
