import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { share_people } from '@fendles/core/schema/sharingTables'
import { liveFendle } from '../../operations/fendleTwins'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_changes } from '../../storage/serverTables'
import { isInbox, placesOf } from './places'

/**
 * Whether a note may be moved without asking: only out of the Inbox, never again once the person put
 * it back, and never to where others would see it.
 */
export function isMovedFreely(rows: AccountRows, noteId: NoteId, toIds: FendleId[]): boolean {
  const places = placesOf(rows, { kind: 'note', id: noteId })
  const isInInboxAlone = places.length > 0 && places.every(([id]) => isInbox(rows, id))
  return (
    isInInboxAlone && !wasPutBack(rows, noteId) && !toIds.some((id) => isSharedFendle(rows, id))
  )
}

function wasPutBack(rows: AccountRows, noteId: NoteId): boolean {
  const undone = '"subject_id" = ? AND "undone_at" IS NOT NULL'
  return rows.where(librarian_changes, undone, noteId).length > 0
}

/** Whoever sees a fendle sees all that lies in it. */
export function isSharedFendle(rows: AccountRows, id: FendleId, inner: string[] = []): boolean {
  if (rows.where(share_people, '"fendle_id" = ?', id).length > 0) return true
  const parentId = liveFendle(rows, id)?.parent_id
  // Two devices can each move one fendle into the other.
  return parentId && !inner.includes(parentId)
    ? isSharedFendle(rows, parentId, [...inner, id])
    : false
}
