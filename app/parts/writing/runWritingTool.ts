import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { countStoredUpdates, textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { readNoteText } from '@fendles/client/writes/notes/changeWholeNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { AiTransformRequest } from '@fendles/core/wire/aiTransform'
import { api } from '../../base/api/api'
import {
  AI_TARGET_CHANGED,
  type AiProposal,
  proposalForAnswer,
  WRITING_TOOL_NOT_SENT,
  writingToolFailureMessage,
} from './aiProposal'
import { type AiTarget, textToSend } from './aiTarget'

export type WritingRequest = Pick<AiTransformRequest, 'action' | 'instruction'>

type Run = WritingRequest & {
  noteId: NoteId
  /** The selected text or the whole note. Called after `save`. */
  targetNow(): AiTarget
  /** Saves the text that is being typed. */
  save(): Promise<void>
}

/** The server works on its own copy of the note, so the latest text is uploaded first. */
export async function runWritingTool(
  client: LibraryClient,
  { noteId, targetNow, save, ...request }: Run,
): Promise<AiProposal> {
  try {
    await save()
    await client.flush()
    if ((await countStoredUpdates(client.db, noteId)) > 0) {
      return { kind: 'error', message: WRITING_TOOL_NOT_SENT }
    }
    const sent = textToSend(await readNoteText(client.db, noteId), targetNow())
    if (!sent) return { kind: 'error', message: AI_TARGET_CHANGED }
    return proposalForAnswer(await api.transformNote(noteId, { ...request, ...sent }))
  } catch (error) {
    return { kind: 'error', message: writingToolFailureMessage(error) }
  }
}

export async function runToolOnDraft(
  draft: NoteDraft,
  { targetNow, save, ...request }: Omit<Run, 'noteId'>,
): Promise<AiProposal> {
  try {
    await save()
    const content = textsOf(draft.doc).body
    const sent = textToSend(content, targetNow())
    if (!sent) return { kind: 'error', message: AI_TARGET_CHANGED }
    return proposalForAnswer(await api.transformText({ ...request, ...sent, content }))
  } catch (error) {
    return { kind: 'error', message: writingToolFailureMessage(error) }
  }
}
