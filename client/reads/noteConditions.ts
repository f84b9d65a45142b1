import { hasTaskLinkSqlText, typedTaskSqlText } from './taskConditions'

// Conditions over the alias under which the caller reads `items`. They take no parameters, unless
// they say so.

export function liveNote(note: string): string {
  return `${note}.deleted_at IS NULL AND ${note}.status <> 'archived'`
}

export function topLevel(note: string): string {
  return `${note}.parent_item_id IS NULL`
}

/** A note that is nothing but its one task counts as that task. */
export function notTypedTask(note: string): string {
  return `NOT ${typedTaskSqlText(note)}`
}

export function countableNote(note: string): string {
  return `${liveNote(note)} AND ${topLevel(note)} AND ${notTypedTask(note)}`
}

/** On no live fendle. */
export function looseNote(note: string): string {
  return `NOT EXISTS (SELECT 1 FROM item_categories ic
    JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL
    WHERE ic.item_id = ${note}.id AND ic.deleted_at IS NULL)`
}

/** Takes an expression for the note's id. Attachments with an ordinal are pictures of its source. */
export function noteHasFile(noteId: string): string {
  return `(EXISTS (SELECT 1 FROM attachments file_mark
      WHERE file_mark.item_id = ${noteId} AND file_mark.ordinal IS NULL)
    OR EXISTS (SELECT 1 FROM files_to_send file_queued
      WHERE file_queued.item_id = ${noteId} AND file_queued.belongs_to <> 'recording'))`
}

/** The note has a linked task; one that is open, unless told otherwise. */
export function carriesTask(note: string, { open = true } = {}): string {
  return hasTaskLinkSqlText(note, { open })
}

/** Takes the text twice. The case of letters beyond ASCII counts. */
export function holdsText(note: string): string {
  return `(instr(lower(${note}.content), lower(?)) > 0
    OR instr(lower(coalesce(${note}.title, '')), lower(?)) > 0)`
}

/** On a fendle or below it. Takes the fendle's id. */
export function underFendle(note: string): string {
  return `${note}.id IN (WITH RECURSIVE ${SUBTREE_CTE} SELECT ic.item_id
    FROM tree JOIN item_categories ic ON ic.category_id = tree.id AND ic.deleted_at IS NULL)`
}

/**
 * The ids of a fendle and of all live fendles below it. Goes after WITH RECURSIVE and takes the
 * fendle's id. UNION, not UNION ALL, ends the walk where parents form a loop.
 */
export const SUBTREE_CTE = `tree(id) AS (SELECT ? AS id
    UNION SELECT child.id FROM categories child JOIN tree ON child.parent_id = tree.id
    WHERE child.deleted_at IS NULL)`
