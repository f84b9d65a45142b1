import { Sql } from '@fendles/core/schema/sql'
import { prepared } from '../../storage/prepared'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import { mayProposeRebuild } from '../acts/rebuildProposal'
import { inboxNotes } from './inboxNotes'
import type { Found, Night } from './night'

const FEWEST_NOTES = 30
/** Of all notes, in the Inbox alone. */
const LARGE_SHARE = 1 / 3

/** Proposes a new shape for a library of which much has no place. Planning it takes a model. */
export async function findRebuild(night: Night): Promise<Found[]> {
  const { context, rows, asker } = night
  if (!asker || !mayProposeRebuild(rows) || isPlanWaiting(night)) return []
  const countSql = Sql`SELECT count(*) AS notes FROM items
    WHERE account = ? AND deleted_at IS NULL AND parent_item_id IS NULL`
  const all = Number(prepared(context.db, countSql).get(rows.account)?.notes)
  let waiting = 0
  for await (const _ of inboxNotes(night)) waiting++
  if (waiting < FEWEST_NOTES || waiting < all * LARGE_SHARE) return []
  const reason = 'At least a third of your notes are in the Inbox alone.'
  return [{ act: { opType: 'rebuild_library', payload: { reason } }, isFree: false }]
}

function isPlanWaiting({ rows }: Night): boolean {
  return rows.where(change_sets, Sql`"source" = 'rebuild'`).some(({ id }) => {
    const open = Sql`"change_set_id" = ? AND "status" = 'proposed'`
    return rows.first(librarian_acts, { order: Sql`rowid`, most: 1 }, open, id).length > 0
  })
}
