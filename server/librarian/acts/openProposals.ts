import { Sql } from '@fendles/core/schema/sql'
import type { ChangeSetSource } from '@fendles/core/wire/librarian'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import type { StoredAct } from './proposedAct'

/**
 * A condition on acts that nobody has decided about, by one on their change set. It looks for the set of
 * each act: from the sets to their acts, SQLite would go through all sets for every act.
 */
export function isOpenSql(ofSet: Sql): Sql {
  return Sql`"status" = 'proposed' AND EXISTS (SELECT 1 FROM change_sets AS s
    WHERE s."account" = librarian_acts."account" AND s."id" = "change_set_id" AND ${ofSet})`
}

const OPEN_SQL = isOpenSql(Sql`s."source" = ?`)

/** What was proposed earlier and nobody has decided about. */
export function openProposals(rows: AccountRows, source: ChangeSetSource): StoredAct[] {
  return rows.where(librarian_acts, OPEN_SQL, source)
}
