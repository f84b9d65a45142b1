/*
 * Works out which old fendles end up without content once the given acts are carried out, and
 * returns acts that delete them. It collects the current members of each live fendle, marks the
 * kept ones as staying, and lets `estimateOldFendles` run through the acts against those facts.
 * The acts passed in must already contain the moves, since the estimate rests on them.
 */
import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleId } from '@fendles/core/ids/recordId'
import { estimateOldFendles } from '@fendles/core/librarian/oldFendlesEstimate'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { prepared } from '../../storage/prepared'
import type { ProposedAct } from '../acts/proposedAct'
import type { LibrarianWork } from '../model/librarianWork'
import { fendlesToKeep } from './libraryToShape'

/** Everything on a fendle, including archived notes, things, and what other people have put there. */
const MEMBERS_SQL = Sql`SELECT item_id AS id FROM item_categories AS filing
    WHERE account = :account AND category_id = :id AND deleted_at IS NULL AND EXISTS
      (SELECT 1 FROM items WHERE account = filing.account AND id = item_id AND deleted_at IS NULL)
  UNION ALL SELECT entity_id FROM entity_categories
    WHERE account = :account AND category_id = :id AND deleted_at IS NULL
  UNION ALL SELECT item_id FROM item_categories
    WHERE category_id = :id AND account <> :account AND deleted_at IS NULL`

/** Returns acts that delete the old fendles that a rebuild leaves empty. Inner fendles come first. */
export async function emptiedFendles(
  work: LibrarianWork,
  acts: readonly ProposedAct[],
): Promise<ProposedAct[]> {
  const { context, rows, pause } = work
  const keptIds = await fendlesToKeep(work)
  const members = new Map<string, string[]>()
  const stored = rows.where(fendles, Sql`"deleted_at" IS NULL`)
  for (const { id } of stored) {
    const found = prepared(context.db, MEMBERS_SQL).all({ account: rows.account, id })
    const memberIds = found.map((member) => String(member.id))
    members.set(id, memberIds)
    await pause()
  }
  const facts = {
    fendles: stored.map(({ id, name, parent_id, created_at }) => ({
      id,
      name,
      parentId: parent_id,
      stays: keptIds.has(id),
      createdAt: created_at,
    })),
    members,
  }
  async function emptiedBy(some: readonly ProposedAct[]) {
    const open = some.map((act) => ({ ...act, status: 'proposed' as const }))
    const steps = estimateOldFendles(open, facts, new Date())
    let step = steps.next()
    // The estimate runs step by step, so the loop can pause in between; the result is the value it
    // returns at the end.
    for (; !step.done; step = steps.next()) await pause()
    return step.value.rows.filter(({ removed }) => removed)
  }
  const emptied = await emptiedBy(acts)
  // These fendles become empty even if the person rejects the act `unfile_items`.
  const anyway = await emptiedBy(acts.filter(({ opType }) => opType !== 'unfile_items'))
  // A fendle whose last note is in `unfile_items` is in `emptied` but not in this set, so its act
  // carries `ifUnfiled`. If all its notes move to other fendles, it is in both and the flag is
  // left out.
  const anywayIds = new Set<FendleId>(anyway.map(({ id }) => id))
  const index = buildFendleIndex(facts.fendles)
  // The path gets longer with depth, so sorting by it in descending order puts a fendle before its
  // parent.
  const depthOf = ({ id }: { id: FendleId }) => pathToFendle(index, id).length
  return emptied
    .sort((a, b) => depthOf(b) - depthOf(a))
    .map(({ id: categoryId }) => ({
      opType: 'delete_category',
      payload: { categoryId, ...(!anywayIds.has(categoryId) && { ifUnfiled: true }) },
    }))
}
