import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { mayContainCheckbox } from '@fendles/core/tasks/checklists/boxLine'

/**
 * The line that becomes the task's name if a new note is saved as a task. Null if the body is empty
 * or contains checkboxes, which are tasks already.
 */
export function noteLine({ doc, getFirstLine }: Pick<NoteDraft, 'doc' | 'getFirstLine'>) {
  const { body } = textsOf(doc)
  return mayContainCheckbox(body) || body.trim() === '' ? null : getFirstLine()
}
