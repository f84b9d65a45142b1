import { OPS_TABLE } from '../schema/syncStatements'
import { makeRead, type Read } from './makeRead'

/** Those whose `entityId` is a note. */
const CHANGES_OF_NOTES =
  "('item', 'share_capture', 'item_category', 'item_entity', 'note_pair', 'correction')"

/** The notes of which something still has to reach the server: changes, typing or files. */
export function waitingNotesRead(): Read<{ noteId: string }> {
  return makeRead(`
    SELECT json_extract(data, '$.data.entity_id') AS noteId FROM ps_crud
    WHERE json_extract(data, '$.type') = '${OPS_TABLE}'
      AND json_extract(data, '$.data.entity') IN ${CHANGES_OF_NOTES}
    UNION SELECT entity_id FROM bulk_ops WHERE entity IN ${CHANGES_OF_NOTES}
    UNION SELECT item_id FROM note_text_updates
    UNION SELECT item_id FROM files_to_send WHERE state = 'waiting'`)
}
