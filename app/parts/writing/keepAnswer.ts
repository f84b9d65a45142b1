import { withTextAtEnd } from '@fendles/client/writes/notes/addToNote'
import { changeWholeNote } from '@fendles/client/writes/notes/changeWholeNote'
import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import type { WritableLibrary } from '@fendles/client/writes/writableLibrary'
import { editText } from '@fendles/core/note-document/editText'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { failure } from '@fendles/core/wording/failure'
import type * as Y from 'yjs'
import { showMessage } from '../../base/frame/appMessage'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import type { NoteText } from '../editor/link/noteText'
import { WRITER } from '../editor/link/origins'
import type { AiAnswer } from './aiProposal'
import { taskLines, textWithAnswer } from './textWithAnswer'

/**
 * Applies the answer of a writing tool to a note's text. Undo in the editor works for this change too, also after the
 * message with "Undo" has gone. Returns whether the text has changed.
 */
export async function keepAnswer(
  client: Pick<WritableLibrary, 'write'>,
  text: NoteText | null,
  answer: AiAnswer,
): Promise<boolean> {
  if (!text?.doc || !isEditable(text)) {
    showMessage({ kind: 'failure', text: failure({ verb: 'change', object: 'your note' }) })
    return false
  }
  const body = text.doc.getText('body')
  const before = body.toString()
  const kept =
    answer.mode === 'items'
      ? { ok: true as const, content: withTextAtEnd(before, taskLines(answer.items)) }
      : textWithAnswer(before, answer)
  if (!kept.ok) {
    showMessage({ kind: 'failure', text: kept.message })
    return false
  }
  const { noteId } = text
  const { content: after } = kept
  const changed = await changeWithMessage({
    change: () => replaceText(body, before, after),
    // People may have left the note before they tap "Undo". Its document then no longer saves changes.
    undo: () =>
      isEditable(text)
        ? replaceText(body, after, before)
        : client.write(changeWholeNote, { noteId, before: after, after: before }),
    did: answer.mode === 'patch' ? 'Changed your note' : 'Added to your note',
  })
  return changed !== null
}

const isEditable = (text: NoteText) => text.getSnapshot().status.editable

async function replaceText(text: Y.Text, before: string, after: string): Promise<void> {
  if (text.toString() !== before) throw new ChangedSinceError()
  editText(text, diffToEdits(before, after), WRITER)
}
