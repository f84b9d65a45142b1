import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../../storage/accountRows'

/** Whether other people share notes with this person. Those notes aren't searched for answers. */
export function seesOthersNotes(rows: AccountRows): boolean {
  const any = { order: Sql`"id"`, limit: 1 }
  return rows.first(shared_note_copies, any, Sql`true`).length > 0
}
