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

/**
 * Maps the ids of other notes' files to the copies that this note has of them. A device can still place the original in the
 * note's text if a merge gave the file to this note, and undoing the merge took it back.
 */
export function copiesFromOtherNotes({ db, account }: AccountRows, noteId: NoteId) {
  const sql = Sql`SELECT copy.copy_of AS originalId, copy.id FROM stored_files AS copy
    LEFT JOIN stored_files AS original
      ON original.account = copy.account AND original.id = copy.copy_of
    WHERE copy.account = ? AND copy.item_id = ? AND copy.copy_of IS NOT NULL
      AND original.item_id IS NOT copy.item_id`
  const copies = prepared(db, sql).all(account, noteId) as { originalId: string; id: string }[]
  return new Map(copies.map(({ originalId, id }) => [originalId, id]))
}
