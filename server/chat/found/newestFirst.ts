import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { type AccountRows, IS_ONE_OF_SQL } from '../../storage/accountRows'
import { prepared } from '../../storage/prepared'

export function newestFirst({ db, account }: AccountRows, noteIds: readonly string[]): NoteId[] {
  const sql = Sql`SELECT id FROM items WHERE account = ? AND id ${IS_ONE_OF_SQL}
    ORDER BY created_at DESC, id DESC`
  const sorted = prepared(db, sql).all(account, JSON.stringify(noteIds))
  return sorted.map(({ id }) => idFrom<NoteId>(String(id)))
}
