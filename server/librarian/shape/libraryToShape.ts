import { buildFendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { ownSharedFendles } from '../../sharing/seenByOthers'
import { prepared } from '../../storage/prepared'
import type { LibrarianWork } from '../model/librarianWork'

const IDS_AT_ONCE = 2000

const NOTES_SQL = Sql`SELECT id FROM items WHERE account = ? AND id > ? AND deleted_at IS NULL
  AND parent_item_id IS NULL AND status <> 'archived' ORDER BY id LIMIT ${IDS_AT_ONCE}`

/** The notes to sort when the library gets new fendles. Archived notes stay where they are. */
export async function notesToShape({ context, rows, pause }: LibrarianWork): Promise<NoteId[]> {
  const noteIds: NoteId[] = []
  while (true) {
    const page = prepared(context.db, NOTES_SQL).all(rows.account, noteIds.at(-1) ?? '')
    noteIds.push(...(page as { id: NoteId }[]).map(({ id }) => id))
    if (page.length < IDS_AT_ONCE) return noteIds
    await pause()
  }
}

/**
 * Pinned and shared fendles, which stay as they are with everything in them when the library gets
 * new fendles. Changing a shared fendle would change what its members can see.
 */
export async function fendlesToKeep({ rows, pause }: LibrarianWork): Promise<Set<FendleId>> {
  const stored = rows.where(fendles, Sql`"deleted_at" IS NULL`)
  const live = stored.map(({ id, name, parent_id: parentId }) => ({ id, name, parentId }))
  const tree = buildFendleTree(live)
  const shared = ownSharedFendles(rows)
  const keptIds = new Set<FendleId>()
  for (const { id, pinned_at } of stored) {
    const isKept = pinned_at !== null || shared.has(id)
    if (isKept) for (const inner of subtreeIds(tree, id)) keptIds.add(inner)
    await pause()
  }
  return keptIds
}
