import type { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { checklistBoxesByChar } from '@fendles/core/tasks/checklists/checklistBoxes'
import { lineCharsOf } from '@fendles/core/tasks/checklists/lineChars'
import { checklistTaskName } from '@fendles/core/tasks/taskName'
import { cacheDocument, openDocument } from '../notes/openDocuments'
import { note_documents, removed_lines } from '../storage/serverTables'
import type { OperationContext, OpOf } from './outcome'

type TaskLink = Extract<OpOf<'item_entity'>, { op: 'upsert' }>['payload']

/**
 * Decides which line of a note a task belongs to. Two devices can disagree after one of them has
 * moved the line. The line that still exists wins. The task is then named after that line, unless
 * someone has given it another name. `lineChar` is the id of a character in the line, which it keeps
 * when the text around it changes.
 */
export function settleTaskLine(
  { rows, now }: OperationContext,
  stored: StoredRow<typeof thingLinks> | undefined,
  newLink: TaskLink,
): Partial<TaskLink> {
  const { line_char: storedChar = null } = stored ?? {}
  if (!stored || storedChar === null || !newLink.lineChar) return newLink
  const isSameLine = storedChar === newLink.lineChar
  if (isSameLine && stored.anchor_text === newLink.anchorText) return newLink
  // Only read the note if needed, because that is slow for long notes.
  const existing = isSameLine ? null : existingLines(rows, stored.item_id)
  const isOutdated = existing?.has(storedChar) && !existing.has(newLink.lineChar)
  const [oldText, newText] = isOutdated
    ? [newLink.anchorText, stored.anchor_text]
    : [stored.anchor_text, newLink.anchorText]
  const task = rows.find(things, stored.entity_id)
  const name = newText ? checklistTaskName(newText) : null
  if (task && oldText && name && task.name !== name && isMadeOf(task.name, `${oldText} ${name}`)) {
    rows.update(things, task.id, { name, updated_at: now })
  }
  return isOutdated ? {} : newLink
}

/**
 * Whether a task that was deleted with its line has a line again. A device that moves a line sends the text first, so
 * the line seems to be deleted until the device also sends where the task is now.
 */
export function hasLineAgain(
  { rows }: Pick<OperationContext, 'rows'>,
  noteId: string,
  { entityId, lineChar }: TaskLink,
): boolean {
  const task = rows.find(things, entityId)
  if (!lineChar || !task || !wentWithLine(rows, task)) return false
  return existingLines(rows, noteId).has(lineChar)
}

/** Whether a task was deleted because its line was deleted from the note. */
export function wentWithLine(
  rows: OperationContext['rows'],
  { id, deleted_at }: Pick<StoredRow<typeof things>, 'id' | 'deleted_at'>,
): boolean {
  return deleted_at !== null && rows.find(removed_lines, id)?.deleted_at === deleted_at
}

/** Compares word by word, because a task renamed on two devices can have words from both names. */
function isMadeOf(name: string, words: string): boolean {
  const allowed = new Set(words.split(/\s+/))
  return name.split(/\s+/).every((word) => allowed.has(word))
}

function existingLines(rows: OperationContext['rows'], noteId: string): ReadonlySet<string> {
  const stored = rows.find(note_documents, noteId)
  if (!stored) return new Set()
  const document = openDocument(stored.state)
  const body = document.getText('body')
  const boxes = checklistBoxesByChar(body.toString(), lineCharsOf(body))
  cacheDocument(document, stored.state)
  return new Set(boxes.keys())
}
