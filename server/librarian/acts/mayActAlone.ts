import type { NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { liveFendle } from '../../operations/fendleTwins'
import { readSettings } from '../../people/personSettings'
import { ownSharedFendles } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_changes } from '../../storage/serverTables'
import { isInbox, isOnlyInInbox } from './filings'
import type { ProposedAct } from './proposedAct'

/**
 * Whether the Librarian may apply an act without asking. It never moves a note that the person has put back, never
 * changes who can see a note, and never overrides the person's own choices.
 */
export function mayActAlone(rows: AccountRows, act: ProposedAct): boolean {
  const { refiles, newFendles, descriptions } = readSettings(rows.db, rows.account).autonomy
  switch (act.opType) {
    case 'move_item': {
      const { itemId, categoryIds } = act.payload
      const isPrivate = !categoryIds.some((id) => ownSharedFendles(rows).has(id))
      return (
        refiles === 'auto' &&
        isPrivate &&
        isOnlyInInbox(rows, itemId) &&
        !wasMovedBack(rows, itemId)
      )
    }
    case 'create_category': {
      const { parentId } = act.payload
      return newFendles === 'auto' && !(parentId && ownSharedFendles(rows).has(parentId))
    }
    case 'file_cluster': {
      const { payload } = act
      if ('existingCategoryId' in payload) return false
      const moves = payload.itemIds.map((itemId) => ({ itemId, categoryIds: [] }))
      return (
        mayActAlone(rows, { opType: 'create_category', payload }) &&
        moves.every((move) => mayActAlone(rows, { opType: 'move_item', payload: move }))
      )
    }
    case 'write_category_description':
      return (
        descriptions === 'auto' && !liveFendle(rows, act.payload.categoryId)?.description?.trim()
      )
    default:
      return false
  }
}

/**
 * Whether an earlier change to the note was undone, or the note was taken off a fendle that it had been put on
 * automatically. The Inbox and fendles that have been deleted since don't count.
 */
function wasMovedBack(rows: AccountRows, noteId: NoteId): boolean {
  const undone = Sql`"subject_id" = ? AND "undone_at" IS NOT NULL`
  if (rows.where(librarian_changes, undone, noteId).length > 0) return true
  const takenOff = Sql`"item_id" = ? AND "assigned_by" = 'llm' AND "deleted_at" IS NOT NULL`
  return rows
    .where(noteFilings, takenOff, noteId)
    .some(({ category_id: id }) => !isInbox(rows, id) && liveFendle(rows, id))
}
