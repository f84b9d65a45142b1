import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

/**
 * Adds a copy of a file to another note of the same account, and returns its id. `fillCopies` adds the content once the
 * transaction has ended, because a file on the disk would stay there if the transaction were rolled back.
 */
export function addCopy(
  { db, account }: AccountRows,
  { id: originalId, noteId }: { id: string; noteId: NoteId },
): string {
  const id: string = newId()
  const sql = Sql`INSERT INTO stored_files
      (account, id, item_id, belongs_to, announced, mime, created_at, copy_of)
    SELECT account, ?3, ?4, belongs_to, json_set(announced, '$.id', ?3), mime, created_at, id
    FROM stored_files WHERE account = ?1 AND id = ?2`
  prepared(db, sql).run(account, originalId, id, noteId)
  return id
}
