import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { WriterActions } from '@fendles/core/note-document/changeMarks'
import { Sql } from '@fendles/core/schema/sql'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { makeRead, type Read } from '../makeRead'
import { personNameSql } from './sharedCopies'

type ActionsRow = {
  userId: AccountId
  writerIds: string | null
  removed: string | null
  changedAt: string | null
  /** Null if the person no longer shares anything with the signed-in person. */
  name: string | null
}

export function notePeopleActionsRead(noteId: NoteId): Read<ActionsRow> {
  return makeRead(
    Sql`SELECT a.user_id AS userId, a.writer_ids AS writerIds, a.removed, a.changed_at AS changedAt,
      ${personNameSql(Sql`a.user_id`)} AS name
    FROM note_people_actions a WHERE a.note_id = ? ORDER BY a.changed_at DESC`,
    [noteId],
  )
}

export function writerActionsOf({ userId, writerIds, removed }: ActionsRow): WriterActions {
  return {
    userId,
    writerIds: JSON.parse(writerIds ?? '[]'),
    removed: removed ? bytesOfBase64(removed) : null,
  }
}

/** The note's document as the person last saw it, in base64. Returns no row if they never opened it. */
export function lastSeenNoteRead(noteId: NoteId): Read<{ state: string; lookedAt: string }> {
  return makeRead(
    Sql`SELECT state, looked_at AS lookedAt FROM note_looks WHERE id = ? AND state IS NOT NULL`,
    [noteId],
  )
}
