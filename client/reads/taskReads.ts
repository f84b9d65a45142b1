import { shiftDay } from '@fendles/core/dates/dayKeys'
import {
  dayKeyInZone,
  getDeviceTimezone,
  type Instant,
  zonedDayRangeUtc,
} from '@fendles/core/dates/zones'
import { type DayWindow, dayWindowBounds } from '@fendles/core/tasks/dayWindow'
import { STALE_FIND_DAYS, TASK_ORIGIN_MIGRATION_DAY } from '@fendles/core/tasks/staleFind'

/** SQL text with one "?" for each parameter. */
export type Statement = { text: string; params: (string | number | null)[] }

// The pieces below are conditions over the caller's aliases and take no parameters.
// Their own aliases have prefixes, so that a statement can hold several of them.

export function openStateSqlText(task: string): string {
  return `(${task}.state IS NULL OR ${task}.state <> 'done')`
}

export function noteNotArchivedSqlText(note: string): string {
  return `(${note}.status IS NULL OR ${note}.status <> 'archived')`
}

/** An import's task shows once the person has claimed it or one of its lines. */
export function onTheListsSqlText(task: string): string {
  return `(${task}.origin IS NULL OR ${task}.origin <> 'imported' OR EXISTS (
    SELECT 1 FROM entities line_row
    WHERE line_row.parent_entity_id = ${task}.id AND line_row.deleted_at IS NULL
      AND (line_row.origin IS NULL OR line_row.origin <> 'imported')))`
}

/** The rule of `isStaleFind`: 1 or 0. */
export function staleFindSqlText(task: string, note: string): string {
  const reach = `'-${STALE_FIND_DAYS} days'`
  const migrated = `datetime('${TASK_ORIGIN_MIGRATION_DAY}T00:00:00.000Z')`
  return `coalesce(${task}.origin = 'found' AND (
    datetime(${note}.created_at) < datetime(${task}.created_at, ${reach})
    OR (${task}.due_on IS NOT NULL
      AND ${task}.due_on < date(max(datetime(${task}.created_at), ${migrated}), ${reach}))), 0)`
}

export function shownTaskSqlText(task: string, note: string): string {
  return `(${noteNotArchivedSqlText(note)} AND NOT ${staleFindSqlText(task, note)}
    AND ${onTheListsSqlText(task)})`
}

/** The note a task belongs to: its earliest live link to a live note. Lines go with their task. */
export function chosenNoteIdSqlText(task: string): string {
  return `(SELECT chosen_link.item_id FROM item_entities chosen_link
    JOIN items chosen_note ON chosen_note.id = chosen_link.item_id
    WHERE chosen_link.entity_id = coalesce(${task}.parent_entity_id, ${task}.id)
      AND chosen_link.deleted_at IS NULL AND chosen_note.deleted_at IS NULL
    ORDER BY chosen_link.created_at ASC, chosen_link.item_id ASC LIMIT 1)`
}

/** A task made from another one stays out of the lists while that one is still open there. */
export function heldUnderOriginalSqlText(task: string): string {
  return `(${task}.converted_from_id IS NOT NULL AND EXISTS (
    SELECT 1 FROM entities held_by
    JOIN items held_note ON held_note.id = ${chosenNoteIdSqlText('held_by')}
    WHERE held_by.id = ${task}.converted_from_id AND held_by.kind = 'task'
      AND held_by.deleted_at IS NULL AND ${openStateSqlText('held_by')}
      AND ${shownTaskSqlText('held_by', 'held_note')}))`
}

/** With `open`, only tasks count that are open and show on the lists for this note. */
export function hasTaskLinkSqlText(note: string, { open = false } = {}): string {
  const openAndShown = open
    ? `AND ${openStateSqlText('tl_e')} AND ${shownTaskSqlText('tl_e', note)}`
    : ''
  return `EXISTS (SELECT 1 FROM item_entities tl_ie
    JOIN entities tl_e ON tl_e.id = tl_ie.entity_id
    WHERE tl_ie.item_id = ${note}.id AND tl_ie.deleted_at IS NULL
      AND tl_e.deleted_at IS NULL AND +tl_e.kind = 'task' ${openAndShown})`
}

/** A task linked to several notes counts for the one it belongs to. */
export function openTaskCountSqlText(note: string): string {
  return `(SELECT COUNT(*) FROM item_entities tl_ie
    JOIN entities tl_e ON tl_e.id = tl_ie.entity_id
    WHERE tl_ie.item_id = ${note}.id AND tl_ie.deleted_at IS NULL
      AND tl_e.deleted_at IS NULL AND +tl_e.kind = 'task' AND tl_e.parent_entity_id IS NULL
      AND ${openStateSqlText('tl_e')} AND ${shownTaskSqlText('tl_e', note)}
      AND tl_ie.item_id = ${chosenNoteIdSqlText('tl_e')})`
}

/** The rule of `isTypedTaskNote`: the note is one line, the words of its only task. */
export function typedTaskSqlText(note: string): string {
  const content = `trim(${note}.content, char(32, 9, 10, 13))`
  return `(${content} <> '' AND instr(${content}, char(10)) = 0 AND instr(${content}, char(13)) = 0
    AND coalesce((SELECT COUNT(*) = 1 AND MAX(tt_ie.anchor_text) = ${content}
      FROM item_entities tt_ie JOIN entities tt_e ON tt_e.id = tt_ie.entity_id
      WHERE tt_ie.item_id = ${note}.id AND tt_ie.deleted_at IS NULL
        AND tt_e.deleted_at IS NULL AND +tt_e.kind = 'task'), 0))`
}

/**
 * The head of every task read, to be followed by WHERE. Its rows are read by
 * `taskRowFromRead`; conditions may name `entities` (the task) and `items` (its note).
 */
export const SELECT_TASKS_SQL = `SELECT entities.id AS id,
    entities.parent_entity_id AS parentEntityId,
    parent_task.name AS parentName,
    parent_task.state AS parentState,
    entities.name AS text,
    items.id AS itemId,
    task_link.anchor_start AS anchorStart,
    task_link.anchor_end AS anchorEnd,
    task_link.anchor_hash AS anchorHash,
    task_link.anchor_text AS anchorText,
    entities.state AS state,
    entities.state_at AS stateAt,
    entities.due_on AS dueOn,
    entities.due_time AS dueTime,
    entities.due_zone AS dueZone,
    entities.origin AS origin,
    entities.sort_key AS sortKey,
    entities.list_sort_key AS listSortKey,
    entities.suggest_after AS suggestAfter,
    entities.created_at AS createdAt,
    entities.updated_at AS updatedAt,
    items.created_at AS noteCreatedAt,
    items.title AS noteTitle,
    items.content AS noteContent,
    items.source_url AS noteSourceUrl,
    items.enrichment AS noteEnrichment,
    ${typedTaskSqlText('items')} AS typedTask,
    entities.recurrence AS recurrence,
    entities.attributes AS ingredientAttributes
  FROM entities
  JOIN items ON items.id = ${chosenNoteIdSqlText('entities')}
  LEFT JOIN item_entities task_link ON task_link.item_id = items.id
    AND task_link.entity_id = entities.id AND task_link.deleted_at IS NULL
  LEFT JOIN entities parent_task ON parent_task.id = entities.parent_entity_id`

export const LIVE_TASK_SQL = `(entities.kind = 'task' AND entities.deleted_at IS NULL)`
export const DONE_STATE_SQL = `(entities.state = 'done')`
export const ON_THE_LISTS_SQL = onTheListsSqlText('entities')

/** An undated checklist line shows under its task, not as a task of its own. */
export const TOP_LEVEL_OR_DATED_SQL =
  '(entities.parent_entity_id IS NULL OR entities.due_on IS NOT NULL)'

/** An open task with a row on the lists; an open line left under a done task has one too. */
export const OPEN_LIST_ROW_SQL = `(${LIVE_TASK_SQL} AND ${openStateSqlText('entities')}
  AND (${TOP_LEVEL_OR_DATED_SQL} OR parent_task.state = 'done')
  AND ${shownTaskSqlText('entities', 'items')} AND NOT ${heldUnderOriginalSqlText('entities')})`

const DONE_TASK_SQL = `(${LIVE_TASK_SQL} AND ${DONE_STATE_SQL} AND ${ON_THE_LISTS_SQL})`

/** A done task with a row on the done page. */
export const DONE_LIST_ROW_SQL = `(${DONE_TASK_SQL} AND ${TOP_LEVEL_OR_DATED_SQL})`

/** Takes one parameter, the fendle's id. */
export const TASK_ON_FENDLE_SQL = `EXISTS (SELECT 1 FROM item_categories task_filing
  WHERE task_filing.item_id = items.id AND task_filing.category_id = ?
    AND task_filing.deleted_at IS NULL)`

/** Goes after ORDER BY. */
export const DAY_ORDER_SQL = 'entities.due_on IS NULL, entities.due_on, entities.due_time'

export function openTasksStatement(): Statement {
  const order = `${DAY_ORDER_SQL}, entities.created_at, entities.id`
  return {
    text: `${SELECT_TASKS_SQL} WHERE ${OPEN_LIST_ROW_SQL} ORDER BY ${order}`,
    params: [],
  }
}

/**
 * A condition on tasks by stored day. Tasks pinned to a zone come from a wider window:
 * `keepOnDays` trims them by the day on which they are lived.
 */
export function storedDayInStatement(window: DayWindow): Statement {
  const exact = dueWithin(window)
  const wide = dueWithin(dayWindowBounds(window))
  return {
    text: `(${exact.text} OR (entities.due_zone IS NOT NULL AND ${wide.text}))`,
    params: [...exact.params, ...wide.params],
  }
}

function dueWithin({ start, end }: DayWindow): Statement {
  const bounds = [
    ...(start === null ? [] : [{ sql: 'entities.due_on >= ?', day: start }]),
    ...(end === null ? [] : [{ sql: 'entities.due_on < ?', day: end }]),
  ]
  if (bounds.length === 0) return { text: '1', params: [] }
  return {
    text: `(${bounds.map(({ sql }) => sql).join(' AND ')})`,
    params: bounds.map(({ day }) => day),
  }
}

export type DoneOnDaysOptions = { fendleId?: string | null; tasksOnly?: boolean }

/**
 * Tasks done from the start day up to the end day, newest first. `doneOnDaysFromRead`
 * trims those that count for their due day because their finish time is unknown.
 */
export function doneOnDaysStatement(
  start: string,
  end: string,
  zone = getDeviceTimezone(),
  { fendleId = null, tasksOnly = false }: DoneOnDaysOptions = {},
): Statement {
  const dueInWindow = storedDayInStatement({ start, end })
  return {
    text: `${SELECT_TASKS_SQL} WHERE ${tasksOnly ? DONE_LIST_ROW_SQL : DONE_TASK_SQL} AND (
      (entities.state_at IS NOT NULL AND datetime(entities.state_at) >= datetime(?)
        AND datetime(entities.state_at) < datetime(?))
      OR (entities.state_at IS NULL AND entities.due_on IS NOT NULL AND ${dueInWindow.text}))
      ${fendleId === null ? '' : `AND ${TASK_ON_FENDLE_SQL}`}
      ORDER BY datetime(coalesce(entities.state_at, entities.updated_at)) DESC, entities.id ASC`,
    params: [
      zonedDayRangeUtc(start, zone).start,
      zonedDayRangeUtc(end, zone).start,
      ...dueInWindow.params,
      ...(fendleId === null ? [] : [fendleId]),
    ],
  }
}

export function doneTodayStatement(now: Instant, zone?: string): Statement {
  const today = dayKeyInZone(now, zone)
  return doneOnDaysStatement(today, shiftDay(today, 1), zone)
}

/** The head of every read of checklist lines; `subtaskFromRead` reads its rows. */
export const SELECT_SUBTASKS_SQL = `SELECT entities.id AS id,
    entities.parent_entity_id AS parentEntityId,
    entities.name AS text,
    entities.state AS state,
    entities.state_at AS stateAt,
    entities.due_on AS dueOn,
    entities.due_time AS dueTime,
    entities.due_zone AS dueZone,
    entities.recurrence AS recurrence,
    entities.origin AS origin,
    entities.sort_key AS sortKey,
    entities.list_sort_key AS listSortKey,
    entities.created_at AS createdAt,
    entities.updated_at AS updatedAt,
    entities.attributes AS ingredientAttributes,
    EXISTS (SELECT 1 FROM item_entities line_link
      WHERE line_link.entity_id = entities.id AND line_link.deleted_at IS NULL
        AND (line_link.anchor_text IS NOT NULL OR line_link.line_char IS NOT NULL)) AS inNote
  FROM entities`

/** The order of `byChecklistOrder` under each task. Goes after ORDER BY. */
export const SUBTASK_ORDER_SQL = `entities.parent_entity_id, entities.sort_key IS NULL,
  entities.sort_key, entities.created_at, entities.id`

/** Every line, done or not, of each task that is still open. */
export function openChecklistsStatement(): Statement {
  return {
    text: `${SELECT_SUBTASKS_SQL} WHERE ${LIVE_TASK_SQL} AND entities.parent_entity_id IS NOT NULL
      AND EXISTS (SELECT 1 FROM entities cl_parent WHERE cl_parent.id = entities.parent_entity_id
        AND cl_parent.deleted_at IS NULL AND ${openStateSqlText('cl_parent')})
      ORDER BY ${SUBTASK_ORDER_SQL}`,
    params: [],
  }
}
