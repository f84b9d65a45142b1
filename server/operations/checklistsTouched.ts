import { thingLinks } from '@fendles/core/schema/noteTables'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { note_documents, removed_lines } from '../storage/serverTables'
import type { OperationContext } from './outcome'

/** Notes down which notes have to be compared with their tasks after an operation. */
export function noteChecklistsTouched(context: OperationContext, op: OutboxOp): void {
  const { rows, now, madeAt } = context
  if (op.entity === 'entity' && op.op === 'delete' && op.payload.withLine) {
    rows.save(removed_lines, { id: op.entityId, deleted_at: madeAt })
  }
  for (const noteId of notesOf(rows, op)) {
    rows.update(note_documents, noteId, { tasks_behind_since: now })
  }
}

function notesOf(rows: OperationContext['rows'], op: OutboxOp): string[] {
  if (op.entity === 'item_entity') return [op.entityId]
  if (op.entity === 'task_action')
    return op.payload.operations.flatMap((part) => notesOf(rows, part))
  if (op.entity !== 'entity') return []
  return rows
    .where(thingLinks, '"entity_id" = ? AND "line_char" IS NOT NULL', op.entityId)
    .map(({ item_id }) => item_id)
}
