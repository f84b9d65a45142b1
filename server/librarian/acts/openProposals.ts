import { Sql } from '@fendles/core/schema/sql'
import type { ChangeSetSource } from '@fendles/core/wire/librarian'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import type { StoredAct } from './proposedAct'

const OPEN_SQL = Sql`"status" = 'proposed' AND "change_set_id" IN
  (SELECT "id" FROM change_sets WHERE "account" = librarian_acts."account" AND "source" = ?)`

/** What was proposed earlier and nobody has decided about. */
export function openProposals(rows: AccountRows, source: ChangeSetSource): StoredAct[] {
  return rows.where(librarian_acts, OPEN_SQL, source)
}
