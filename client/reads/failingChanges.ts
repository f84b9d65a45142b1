import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { MAIN_OPS_SQL } from '../schema/uploadQueue'
import { makeRead, type Read } from './makeRead'

/** A queued operation on a note. Sending it has failed with a server error at least once. */
export type FailingNoteChange = {
  opId: string
  noteId: NoteId
  entity: string
  op: string
  madeAt: string
  attempts: number
}

/** In the order of the upload queue. */
export function failingNoteChangesRead(): Read<FailingNoteChange> {
  return makeRead(Sql`
    SELECT op_id AS opId, entity_id AS noteId, entity, op, client_updated_at AS madeAt, attempts
    FROM ${MAIN_OPS_SQL} JOIN upload_attempts USING (op_id)
    WHERE entity IN ('item', 'share_capture') ORDER BY entry`)
}
