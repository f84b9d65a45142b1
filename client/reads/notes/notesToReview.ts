import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isDeletedHereSql } from '../../schema/deletedHere'
import { isRefusedNoteSql } from '../../schema/refusedNote'
import { isTextStuckSql } from '../../schema/stuckText'
import { isDeletedFileSql } from '../files/waitingFiles'
import { makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

/** Typing in notes. Notes that another device deleted are included, because typing restores them. */
export const TYPED_TEXT_SQL = Sql`note_text_updates u WHERE NOT ${isDeletedHereSql(Sql`u.item_id`)}`

/** Typing in notes, if the server refused the typed text or the whole note. */
export const STUCK_TEXT_SQL = Sql`${TYPED_TEXT_SQL} AND ${isTextStuckSql(Sql`u.item_id`)}`

/** Files whose upload failed. They aren't sent until the person retries. */
export const FAILED_FILES_SQL = Sql`files_to_send f WHERE state = 'failed' AND NOT ${isDeletedFileSql(Sql`f`)}`

/** A note with text or files that stay on this device until the person opens it and decides. */
export type NoteToReview = NamedNote & {
  noteId: NoteId
  isTextRefused: 0 | 1
  failedFiles: number
}

/** Leaves out notes that the server refused to create, because they are listed as a whole. */
export function notesToReviewRead(): Read<NoteToReview> {
  return makeRead(
    Sql`WITH stuck (noteId, isTextRefused, failedFiles) AS MATERIALIZED (
      SELECT noteId, max(isText), sum(NOT isText) FROM (
        SELECT item_id AS noteId, 0 AS isText FROM ${FAILED_FILES_SQL}
        UNION ALL SELECT DISTINCT item_id, 1 FROM ${STUCK_TEXT_SQL})
      WHERE NOT ${isRefusedNoteSql(Sql`noteId`)} GROUP BY noteId)
    SELECT stuck.*, ${namingColumnsSql(Sql`i`)}
      FROM stuck CROSS JOIN items i ON i.id = noteId AND i.deleted_at IS NULL
    UNION ALL SELECT stuck.*, n.title, n.content, NULL, NULL, NULL
      FROM stuck CROSS JOIN shared_note_copies n ON n.id = noteId
    ORDER BY noteId DESC`,
  )
}
