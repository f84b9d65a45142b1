import type { NoteId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { OP_ENTRY_TYPE } from '../schema/syncStatements'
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
    SELECT upload_attempts.op_id AS opId, json_extract(data, '$.data.entity_id') AS noteId,
      json_extract(data, '$.data.entity') AS entity, json_extract(data, '$.data.op') AS op,
      json_extract(data, '$.data.client_updated_at') AS madeAt, attempts
    FROM ps_crud JOIN upload_attempts ON upload_attempts.op_id = json_extract(data, '$.id')
    WHERE json_extract(data, '$.type') = ${quoteText(OP_ENTRY_TYPE)}
      AND json_extract(data, '$.data.entity') IN ('item', 'share_capture')
    ORDER BY ps_crud.id`)
}
