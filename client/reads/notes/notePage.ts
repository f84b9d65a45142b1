import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { SHARED_NOTES_SQL } from '../sharing/sharedCopies'

export type NotePageRow = {
  title: string | null
  createdAt: string
  status: string
  pinnedAt: string | null
  /** Set while the person still has to choose which of the note's tasks to restore with it. */
  restoreReviewId: string | null
  /** 1 if the note has a date of its own, independent of its tasks. */
  hasDate: number
}

/** Doesn't read the text, which is long and changes constantly while typing. */
export function notePageRead(noteId: NoteId): Read<NotePageRow> {
  return makeRead(
    Sql`SELECT title, created_at AS createdAt, status, pinned_at AS pinnedAt,
      restore_review_id AS restoreReviewId,
      due_at IS NOT NULL OR scheduled_for IS NOT NULL AS hasDate
    FROM items WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
}

/** `writtenAt` is when the text last changed. For someone else's note, it is when anything about the note changed. */
export function noteTextRead(
  noteId: NoteId,
): Read<{ title: string | null; content: string; writtenAt: string }> {
  return makeRead(
    Sql`SELECT title, content, client_updated_at AS writtenAt FROM items WHERE id = ?1
    UNION ALL SELECT n.title, n.content, n.updated_at FROM ${SHARED_NOTES_SQL}
      WHERE n.id = ?1 AND NOT EXISTS (SELECT 1 FROM items WHERE id = ?1)`,
    [noteId],
  )
}
