import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { mayContainCheckbox } from '@fendles/core/tasks/checklists/boxLine'
import type * as Y from 'yjs'

type NoteLine = {
  /** Null if the note contains checkboxes, which are tasks already, and while its body is empty. */
  text: string | null
  writtenAt: Date
}

type DraftText = Pick<NoteDraft, 'doc' | 'getWrittenAt'>

const lastLines = new WeakMap<Y.Doc, NoteLine>()

/**
 * The line that becomes the task's name if a new note is saved as a task. Dates in it count from `writtenAt`, so that
 * "tomorrow" doesn't move on if the note is saved after midnight. Returns the same object until the line changes.
 */
export function noteLine({ doc, getWrittenAt }: DraftText): NoteLine {
  const text = lineText(doc)
  const last = lastLines.get(doc)
  if (last?.text === text) return last
  const line = { text, writtenAt: new Date(getWrittenAt()) }
  lastLines.set(doc, line)
  return line
}

function lineText(doc: Y.Doc): string | null {
  const { title, body } = textsOf(doc)
  if (mayContainCheckbox(body) || body.trim() === '') return null
  return title.trim() || (body.trim().split('\n')[0] ?? null)
}
