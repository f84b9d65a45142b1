import { Sql } from '@fendles/core/schema/sql'
import type { ChangeSetSource } from '@fendles/core/wire/librarian'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import type { StoredAct } from './proposedAct'

/**
 * Matches proposed acts whose change set meets a condition. Doesn't use a join, because SQLite would then read all
 * change sets for every act.
 */
export function isOpenSql(ofSet: Sql): Sql {
  return Sql`"status" = 'proposed' AND EXISTS (SELECT 1 FROM change_sets AS s
    WHERE s."account" = librarian_acts."account" AND s."id" = "change_set_id" AND ${ofSet})`
}

const OPEN_SQL = isOpenSql(Sql`s."source" = ?`)

export function openProposals(rows: AccountRows, source: ChangeSetSource): StoredAct[] {
  return rows.where(librarian_acts, OPEN_SQL, source)
}

/** Reads only the ids, because these acts can contain thousands of notes. */
export function openRebuildActIds(rows: AccountRows): string[] {
  return rows.idsWhere(librarian_acts, OPEN_SQL, 'rebuild')
}
