import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { WRITER } from '@fendles/app/parts/editor/link/origins'
import type { AiAnswer } from '@fendles/app/parts/writing/aiProposal'
import { taskLines, textWithAnswer } from '@fendles/app/parts/writing/textWithAnswer'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { withTextAtEnd } from '@fendles/client/writes/notes/addToNote'
import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { editText } from '@fendles/core/note-document/editText'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'

/** Applies the answer of a writing tool to the new note. */
export async function addAnswerToDraft(draft: NoteDraft, answer: AiAnswer): Promise<void> {
  const before = textsOf(draft.doc).body
  const result =
    answer.mode === 'items'
      ? { ok: true as const, content: withTextAtEnd(before, taskLines(answer.items)) }
      : textWithAnswer(before, answer)
  if (!result.ok) return showMessage({ kind: 'failure', text: result.message })
  await changeWithMessage({
    change: () => replaceBody(draft, before, result.content),
    undo: () => replaceBody(draft, result.content, before),
    did: answer.mode === 'patch' ? 'Changed your note' : 'Added to your note',
  })
}

async function replaceBody({ doc }: NoteDraft, before: string, after: string): Promise<void> {
  const body = doc.getText('body')
  if (body.toString() !== before) throw new ChangedSinceError()
  editText(body, diffToEdits(before, after), WRITER)
}
