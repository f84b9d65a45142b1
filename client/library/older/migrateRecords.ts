import { fendleIdSchema, idSchema, noteIdSchema } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { restoreFendleBodySchema } from '@fendles/core/wire/restoreFendle'
import { z } from 'zod'
import type { SqlRow } from '../../database/port'
import { activity_log, fendle_delete_receipts, note_fendle_moves } from '../../schema/deviceTables'
import type { WriteContext } from '../../writes/runWrite'
import { insertOlderRows } from '../stored/olderRows'
import { forEachPage, type OlderFile } from './olderLibrary'

/** Migrates what the device needs to undo its changes, and the activity log. */
export async function migrateRecords({ tx }: WriteContext, file: OlderFile): Promise<void> {
  const migrate = (table: Table, toCurrentRow: (row: SqlRow) => SqlRow[]) =>
    forEachPage(file, { table: table.name }, (rows) =>
      insertOlderRows(tx, table, rows.flatMap(toCurrentRow)),
    )
  await migrate(note_fendle_moves, (row) => (isOver(row) ? [] : [moveOf(row)]))
  await migrate(fendle_delete_receipts, (row) => (row.state === 'open' ? [deletionOf(row)] : []))
  await migrate(activity_log, (row) => [row])
}

const isOver = ({ state }: SqlRow) => state === 'cancelled' || state === 'undone'

function moveOf(row: SqlRow): SqlRow {
  return {
    ...row,
    before_category_ids: JSON.stringify(listOf(fendleIdSchema, row.before_category_ids)),
    after_category_ids: JSON.stringify(listOf(fendleIdSchema, row.after_category_ids)),
    fendles_changed_to: null,
    // The older library didn't store these. After an undo, the note counts as filed by the person.
    status_before: 'corrected',
    was_guess: 0,
  }
}

const { memberships, entityFiles } = restoreFendleBodySchema.shape

function deletionOf(row: SqlRow): SqlRow {
  const { op_id = null, category_id = null, created_at = null, inbox_id } = row
  const restore = {
    childIds: listOf(fendleIdSchema, row.reparented_child_ids),
    childNames: {},
    memberships: listOf(memberships.element, row.removed_memberships),
    inboxRemovals: listOf(noteIdSchema, row.added_inbox_item_ids).flatMap((itemId) =>
      typeof inbox_id === 'string' ? [{ itemId, inboxId: inbox_id }] : [],
    ),
    entityFiles: listOf(entityFiles.element, row.removed_entity_files),
  }
  const [first_op_id = op_id] = listOf(idSchema, row.forward_op_ids)
  // Marked as sent, so that undoing the deletion asks the server, which may already know about it.
  return {
    op_id,
    first_op_id,
    category_id,
    created_at,
    is_sent: 1,
    restore: JSON.stringify(restore),
  }
}

function listOf<Schema extends z.ZodType>(
  schema: Schema,
  value: SqlValue | undefined,
): z.infer<Schema>[] {
  return z.array(schema).catch([]).parse(parsedJson(value))
}
