import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import {
  type ChecklistBoxes,
  type TaskLine,
  tickChecklistLines,
} from '@fendles/core/tasks/checklists/tickChecklistLines'
import type { LibraryReader } from '../../database/port'
import { SNAPSHOT_PREFIX } from '../tasks/taskActionSnapshot'
import { readBoxesByChar } from './readBoxesByChar'
import { readTaskLines } from './taskLines'

type NoteText = { noteId: NoteId; text: string }

/** Updates the checkboxes of these lines in a note's text to match their tasks. */
export async function tickBoxesInText(
  tx: LibraryReader,
  { noteId, text }: NoteText,
  lines: readonly TaskLine[],
): Promise<string> {
  return tickChecklistLines(text, lines, await boxesFor(tx, { noteId, text }, lines))
}

/**
 * Maps the id of each checkbox's first character (`lineChar`) to the checkbox's offset. Null if
 * checkboxes must be found by the words next to them.
 */
export async function boxesFor(
  tx: LibraryReader,
  { noteId, text }: NoteText,
  lines: readonly Pick<TaskLine, 'lineChar'>[],
): Promise<ChecklistBoxes | null> {
  const isKnownByChar = lines.some(({ lineChar }) => lineChar !== null)
  return isKnownByChar ? readBoxesByChar(tx, noteId, text) : null
}

/** Adds ticks that the server hasn't written into the note's document yet. */
export async function withUnsentTicks(
  tx: LibraryReader,
  { noteId, text }: NoteText,
): Promise<string> {
  const tasks = await tx.getAll<{ id: ThingId }>(
    Sql`WITH actions AS (SELECT iif(json_valid(value), value, '{}') AS action
      FROM client_state WHERE name GLOB ${quoteText(`${SNAPSHOT_PREFIX}*`)})
    SELECT DISTINCT task.value ->> '$.id' AS id
    FROM actions, json_each(action, '$.notes') note, json_each(action, '$.tasks') task
    WHERE action ->> '$.outcome' = 'pending' AND note.value ->> '$.id' = ?`,
    [noteId],
  )
  if (tasks.length === 0) return text
  const taskIds = tasks.map(({ id }) => id)
  const lines = (await readTaskLines(tx, taskIds)).get(noteId) ?? []
  return tickBoxesInText(tx, { noteId, text }, lines)
}
