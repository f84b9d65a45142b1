import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import { couldHoldBox } from '@fendles/core/tasks/checklists/boxLine'

/**
 * The line of a new note that would name it as a task. Null for a checklist, whose lines are tasks
 * already, and while there are no words below a title.
 */
export function noteLine({ title, body }: NoteTexts): string | null {
  if (couldHoldBox(body) || body.trim() === '') return null
  return title.trim() || (body.trim().split('\n')[0] ?? null)
}
