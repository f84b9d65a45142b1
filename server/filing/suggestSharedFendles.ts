import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import {
  shared_fendle_copies,
  shared_fendle_links,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { shared_fendle_suggestions } from '@fendles/core/schema/suggestionTables'
import { fendlesOfNote } from '../operations/noteFilings'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { filingPaths } from './filingPaths'

/**
 * Other people's fendles on which this person may put notes, with their paths. A path begins at the
 * fendle that was shared.
 */
export function sharedFendlePaths(rows: AccountRows): ReadonlyMap<FendleId, FendleId[]> {
  const mayEdit = Sql`EXISTS (SELECT 1 FROM shared_fendle_access AS access
    WHERE access.account = shared_fendle_copies.account AND access.role = 'editor'
      AND access.fendle_id = shared_fendle_copies.fendle_id)`
  const copies = rows
    .where(shared_fendle_copies, mayEdit)
    .map(({ fendle_id: id, name, parent_id: parentId }) => ({ id, name: name ?? '', parentId }))
  const index = buildFendleIndex(copies)
  return new Map(copies.map(({ id }) => [id, pathToFendle(index, id).map((one) => one.id)]))
}

/**
 * Suggests shared fendles for a note. The note isn't filed there automatically, because others
 * could then read it. Fendles that were turned down aren't suggested again.
 */
export function suggestSharedFendles(
  rows: AccountRows,
  noteId: NoteId,
  fendleIds: readonly FendleId[],
): void {
  if (fendleIds.length === 0) return
  const [ownPaths, othersPaths] = [filingPaths(rows), sharedFendlePaths(rows)]
  // Who sees a fendle also sees the notes on the fendles inside it.
  const withAbove = (id: FendleId) => [id, ...(othersPaths.get(id) ?? ownPaths.get(id) ?? [])]
  const current = [...fendlesOfNote({ rows }, noteId), ...fendlesWithCopy(rows, noteId)]
  const seenOn = new Set(current.flatMap(withAbove))
  for (const fendleId of fendleIds) {
    const id = pairId(noteId, fendleId)
    if (seenOn.has(fendleId) || rows.find(shared_fendle_suggestions, id)) continue
    rows.insert(shared_fendle_suggestions, { id, item_id: noteId, category_id: fendleId })
  }
}

/** Shared fendles with another person's note that has the same text, because this note was probably copied from there. */
function fendlesWithCopy(rows: AccountRows, noteId: NoteId): FendleId[] {
  const text = rows.find(notes, noteId)?.content.trim()
  if (!text) return []
  const copies = rows.idsWhere(shared_note_copies, Sql`trim("content", ' ' || char(10)) = ?`, text)
  return rows
    .where(shared_fendle_links, Sql`"item_id" ${IS_ONE_OF_SQL}`, JSON.stringify(copies))
    .map(({ fendle_id }) => fendle_id)
}
