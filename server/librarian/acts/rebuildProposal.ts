import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'

/** So long after somebody answered, nobody asks again whether the library needs a new shape. */
const PAUSE_MS = 30 * DAY_MS

const OF_KIND_SQL = Sql`"op_type" = 'rebuild_library'`

export function mayProposeRebuild(rows: AccountRows): boolean {
  const since = isoNow(new Date(Date.now() - PAUSE_MS))
  const answered = Sql`${OF_KIND_SQL} AND "status" NOT IN ('proposed', 'declined') AND "created_at" > ?`
  return rows.where(librarian_acts, answered, since).length === 0
}

/** Whoever starts a new shape has answered the proposal, from wherever they did. */
export function markRebuildStarted(rows: AccountRows): void {
  rows.updateWhere(
    librarian_acts,
    { status: 'applied' },
    Sql`${OF_KIND_SQL} AND "status" = 'proposed'`,
  )
}
