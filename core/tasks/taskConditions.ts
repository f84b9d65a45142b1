import { quoteText, Sql } from '../schema/sql'
import { STALE_FIND_DAYS, TASK_ORIGIN_MIGRATION_DAY } from './staleFind'

// SQL conditions on tasks and notes, for phones and the server. `task` and `note` are the query's aliases for their tables.
// Aliases inside the conditions have prefixes, so that they don't clash with the query's.
// The "+" before `kind` stops SQLite from searching all tasks by the index on that column.

export function isOpenSql(task: Sql): Sql {
  return Sql`(${task}.state IS NULL OR ${task}.state <> 'done')`
}

function isNoteNotArchivedSql(note: Sql): Sql {
  return Sql`(${note}.status IS NULL OR ${note}.status <> 'archived')`
}

/** Imported tasks are hidden until the person changes the task or one of its subtasks. */
export function isOnTheListsSql(task: Sql): Sql {
  return Sql`(${task}.origin IS NULL OR ${task}.origin <> 'imported' OR EXISTS (
    SELECT 1 FROM entities line_row
    WHERE line_row.parent_entity_id = ${task}.id AND line_row.deleted_at IS NULL
      AND (line_row.origin IS NULL OR line_row.origin <> 'imported')))`
}

/** The SQL version of `isStaleFind`: 1 or 0. */
export function isStaleFindSql(task: Sql, note: Sql): Sql {
  const reach = Sql`'-${STALE_FIND_DAYS} days'`
  const migrated = Sql`datetime(${quoteText(`${TASK_ORIGIN_MIGRATION_DAY}T00:00:00.000Z`)})`
  return Sql`coalesce(${task}.origin = 'found' AND (
    datetime(${note}.created_at) < datetime(${task}.created_at, ${reach})
    OR (${task}.due_on IS NOT NULL
      AND ${task}.due_on < date(max(datetime(${task}.created_at), ${migrated}), ${reach}))), 0)`
}

function isShownTaskSql(task: Sql, note: Sql): Sql {
  return Sql`(${isNoteNotArchivedSql(note)} AND NOT ${isStaleFindSql(task, note)}
    AND ${isOnTheListsSql(task)})`
}

/**
 * The note that a task belongs to: the first one it was linked to that hasn't been deleted.
 * Subtasks belong to their parent's note.
 */
export function chosenNoteIdSql(task: Sql): Sql {
  return Sql`(SELECT chosen_link.item_id FROM item_entities chosen_link
    JOIN items chosen_note ON chosen_note.id = chosen_link.item_id
    WHERE chosen_link.entity_id = coalesce(${task}.parent_entity_id, ${task}.id)
      AND chosen_link.deleted_at IS NULL AND chosen_note.deleted_at IS NULL
    ORDER BY chosen_link.created_at ASC, chosen_link.item_id ASC LIMIT 1)`
}

/** A task made from another task isn't listed while the original is still open and listed. */
function isHiddenByOriginalSql(task: Sql): Sql {
  return Sql`(${task}.converted_from_id IS NOT NULL AND EXISTS (
    SELECT 1 FROM entities original_task
    JOIN items original_note ON original_note.id = ${chosenNoteIdSql(Sql`original_task`)}
    WHERE original_task.id = ${task}.converted_from_id AND original_task.kind = 'task'
      AND original_task.deleted_at IS NULL AND ${isOpenSql(Sql`original_task`)}
      AND ${isShownTaskSql(Sql`original_task`, Sql`original_note`)}))`
}

/** If a task was ticked together with the task it was made from, only the original is listed as done. */
export function wasTickedWithOriginalSql(task: Sql): Sql {
  return Sql`(${task}.converted_from_id IS NOT NULL AND EXISTS (
    SELECT 1 FROM entities done_with
    WHERE done_with.id = ${task}.converted_from_id AND done_with.deleted_at IS NULL
      AND done_with.state = 'done' AND done_with.state_at = ${task}.state_at))`
}

export function hasOpenTaskSql(note: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM item_entities tl_ie
    JOIN entities tl_e ON tl_e.id = tl_ie.entity_id
    WHERE tl_ie.item_id = ${note}.id AND tl_ie.deleted_at IS NULL
      AND tl_e.deleted_at IS NULL AND +tl_e.kind = 'task'
      AND ${isOpenSql(Sql`tl_e`)} AND ${isShownTaskSql(Sql`tl_e`, note)})`
}

/** A task linked to several notes counts only for the note it belongs to. */
export function openTaskCountSql(note: Sql): Sql {
  return Sql`(SELECT COUNT(*) FROM item_entities tl_ie
    JOIN entities tl_e ON tl_e.id = tl_ie.entity_id
    WHERE tl_ie.item_id = ${note}.id AND tl_ie.deleted_at IS NULL
      AND tl_e.deleted_at IS NULL AND +tl_e.kind = 'task' AND tl_e.parent_entity_id IS NULL
      AND ${isOpenSql(Sql`tl_e`)} AND ${isShownTaskSql(Sql`tl_e`, note)}
      AND tl_ie.item_id = ${chosenNoteIdSql(Sql`tl_e`)})`
}

/**
 * True for a "typed task": a note whose only line is the text of its only task. Later occurrences
 * of a repeating task aren't counted. Reads the note's text only if the note has a task, because
 * texts can be long.
 */
export function typedTaskSql(note: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM item_entities tt_ie JOIN entities tt_e ON tt_e.id = tt_ie.entity_id
    WHERE tt_ie.item_id = ${note}.id AND tt_ie.deleted_at IS NULL
      AND tt_e.deleted_at IS NULL AND +tt_e.kind = 'task' AND tt_ie.anchor_text <> ''
      AND instr(tt_ie.anchor_text, char(10)) = 0 AND instr(tt_ie.anchor_text, char(13)) = 0
      AND tt_ie.anchor_text = trim(${note}.content, char(32, 9, 10, 13))
      AND NOT EXISTS (SELECT 1 FROM item_entities tt_more
        JOIN entities tt_task ON tt_task.id = tt_more.entity_id
        WHERE tt_more.item_id = ${note}.id AND tt_more.id <> tt_ie.id
          AND tt_more.deleted_at IS NULL AND tt_task.deleted_at IS NULL
          AND +tt_task.kind = 'task' AND tt_task.recurring_parent_id IS NULL
          AND tt_more.anchor_text <> ''))`
}

export const LIVE_TASK_SQL = Sql`(entities.kind = 'task' AND entities.deleted_at IS NULL)`

/** A subtask without a due date is usually shown under its parent, not as a row of its own. */
export const TOP_LEVEL_OR_DATED_SQL = Sql`(entities.parent_entity_id IS NULL OR entities.due_on IS NOT NULL)`

/** Open tasks that have their own row in the lists, including open subtasks left under a done task. */
export const OPEN_LIST_ROW_SQL = Sql`(${LIVE_TASK_SQL} AND ${isOpenSql(Sql`entities`)}
  AND (${TOP_LEVEL_OR_DATED_SQL} OR parent_task.state = 'done')
  AND ${isShownTaskSql(Sql`entities`, Sql`items`)} AND NOT ${isHiddenByOriginalSql(Sql`entities`)})`
