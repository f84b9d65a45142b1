import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { makeRead, type Read } from '../makeRead'

export type NewNoteProgress = {
  /** 1 once the server has accepted all operations on the note. */
  isSent: 0 | 1
  status: string
  step: string | null
  createdAt: string
}

export function newNoteProgressRead(noteId: NoteId): Read<NewNoteProgress> {
  return makeRead(
    Sql`SELECT classification_status AS status, processing_step AS step, created_at AS createdAt,
      NOT EXISTS (SELECT 1 FROM ${MAIN_OPS_SQL} WHERE entity_id = ?1)
      AND NOT EXISTS (SELECT 1 FROM refused_writes WHERE entity_id = ?1) AS isSent
    FROM items WHERE id = ?1 AND deleted_at IS NULL`,
    [noteId],
  )
}
