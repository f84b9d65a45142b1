import { NOTE_BELONGINGS } from '@fendles/core/schema/noteBelongings'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'

/** A JSON list of notes and their subnotes. */
export const NOTE_IDS_SQL = Sql`(SELECT value FROM json_each(?1))`

type Part = { table: string; goes: Sql; comesBack: Sql }

const IS_TASK_LINK_SQL = Sql`EXISTS (SELECT 1 FROM entities t WHERE t.id = entity_id AND t.kind = 'task')`

/** Whether a task has a link to a note or, if the task is deleted, whether such a link was deleted with it. */
const IS_IN_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM item_entities its_link
  WHERE its_link.entity_id = entities.id AND its_link.deleted_at IS entities.deleted_at)`

/**
 * What is deleted with notes, in this order, and restored with them in the reverse order: `goes` tells which rows are
 * deleted, `comesBack` which of the deleted rows are restored. `?2` is the current time.
 *
 * Everything deleted together with a note gets exactly the same deletion time, here and on the server. Restoring the
 * note on any device uses this time to find the rows to restore with it.
 */
export const DELETED_WITH_NOTES: readonly Part[] = [
  { table: 'items', goes: Sql`id IN ${NOTE_IDS_SQL}`, comesBack: Sql`id IN ${NOTE_IDS_SQL}` },
  // The note's links to tasks. Links to other things stay.
  {
    table: 'item_entities',
    goes: Sql`item_id IN ${NOTE_IDS_SQL} AND ${IS_TASK_LINK_SQL}`,
    comesBack: wentWithNote(Sql`item_entities`, Sql`item_id`),
  },
  // A task on several notes is deleted only with the last of them, but restored as soon as one of them is restored.
  {
    table: 'entities',
    goes: Sql`id IN (SELECT entity_id FROM item_entities
        WHERE item_id IN ${NOTE_IDS_SQL} AND deleted_at = ?2 AND ${IS_TASK_LINK_SQL})
      AND NOT EXISTS (SELECT 1 FROM item_entities l JOIN items i ON i.id = l.item_id
        WHERE l.entity_id = entities.id AND l.deleted_at IS NULL AND i.deleted_at IS NULL)`,
    comesBack: Sql`kind = 'task'
      AND id IN (SELECT l.entity_id FROM item_entities l WHERE ${wentWithNote(Sql`l`, Sql`item_id`)})
      AND deleted_at IN (SELECT l.deleted_at FROM item_entities l JOIN items i ON i.id = l.item_id
        WHERE l.entity_id = entities.id AND l.deleted_at = i.deleted_at)`,
  },
  // Subtasks that are only in their task, not in a note's text.
  {
    table: 'entities',
    goes: Sql`parent_entity_id IN (SELECT task.id FROM item_entities l JOIN entities task ON task.id = l.entity_id
        WHERE l.item_id IN ${NOTE_IDS_SQL} AND l.deleted_at = ?2 AND task.deleted_at = ?2)
      AND NOT ${IS_IN_NOTE_SQL}`,
    comesBack: Sql`parent_entity_id IN (SELECT l.entity_id FROM item_entities l
        WHERE ${wentWithNote(Sql`l`, Sql`item_id`)})
      AND deleted_at = (SELECT task.deleted_at FROM entities task WHERE task.id = entities.parent_entity_id)
      AND NOT ${IS_IN_NOTE_SQL}`,
  },
  ...NOTE_BELONGINGS.map(({ table, noteColumns }) => {
    const columns = noteColumns.map(quoteIdent)
    const itsRows = columns.map((column) => Sql`${column} IN ${NOTE_IDS_SQL}`)
    const wentWithIt = columns.map((column) => wentWithNote(quoteIdent(table.name), column))
    return {
      table: table.name,
      goes: joinSql(itsRows, ' OR '),
      comesBack: joinSql(wentWithIt, ' OR '),
    }
  }),
]

function wentWithNote(row: Sql, column: Sql): Sql {
  return Sql`${row}.${column} IN ${NOTE_IDS_SQL}
    AND ${row}.deleted_at = (SELECT i.deleted_at FROM items i WHERE i.id = ${row}.${column})`
}
