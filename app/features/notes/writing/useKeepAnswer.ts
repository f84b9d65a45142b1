import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import type { AiAnswer } from '@fendles/app/parts/writing/aiProposal'
import { taskLines, textWithAnswer } from '@fendles/app/parts/writing/textWithAnswer'
import { changeWholeNote, readNoteText } from '@fendles/client/writes/notes/changeWholeNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { rememberUndoOffer } from '../additions/undoOffer'
import { useAddToNote } from '../additions/useAddToNote'

/** Applies the answer of a writing tool to the note. */
export function useKeepAnswer(noteId: NoteId) {
  const client = useClient()
  const addToNote = useAddToNote(noteId)
  return async (answer: AiAnswer): Promise<void> => {
    if (answer.mode === 'items') return addToNote(taskLines(answer.items))
    const before = await readNoteText(client.db, noteId).catch(() => null)
    if (before === null) return showMessage({ kind: 'failure', text: FAILED })
    const kept = textWithAnswer(before, answer)
    if (!kept.ok) return showMessage({ kind: 'failure', text: kept.message })
    const { content: after } = kept
    const changed = await changeWithMessage({
      change: () => client.write(changeWholeNote, { noteId, before, after }),
      undo: () => client.write(changeWholeNote, { noteId, before: after, after: before }),
      did: answer.mode === 'patch' ? 'Changed your note' : 'Added to your note',
      failed: FAILED,
    })
    if (changed !== null) rememberUndoOffer()
  }
}

const FAILED = failure({ verb: 'change', object: 'your note' })
