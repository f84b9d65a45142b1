import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useClient } from '@fendles/app/base/library/useClient'
import { openNoteBox } from '@fendles/app/parts/capture/quickAddBox'
import { WRITER } from '@fendles/app/parts/editor/link/origins'
import type { AiAnswer } from '@fendles/app/parts/writing/aiProposal'
import { runToolOnDraft } from '@fendles/app/parts/writing/runWritingTool'
import { taskLines, textWithAnswer } from '@fendles/app/parts/writing/textWithAnswer'
import type { NoteAiSheetState } from '@fendles/app/parts/writing/useNoteAiSheet'
import { WritingSheet, WritingTools } from '@fendles/app/parts/writing/WritingSheet'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { withTextAtEnd } from '@fendles/client/writes/notes/addToNote'
import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { editText } from '@fendles/core/note-document/editText'
import { Sql } from '@fendles/core/schema/sql'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'

type Props = { draft: NoteDraft; sheet: NoteAiSheetState }

/** The AI writing tools for a new note. */
export function DraftAiSheet({ draft, sheet }: Props) {
  const client = useClient()
  const { noteId } = draft
  const { save, targetNow } = sheet

  async function goBack(): Promise<void> {
    const isSaved = await client.db.get(Sql`SELECT 1 FROM items WHERE id = ?`, [noteId])
    if (isSaved) openNote(noteId)
    else openNoteBox()
  }
  return (
    <WritingSheet noteId={noteId} sheet={sheet}>
      <WritingTools
        noteId={noteId}
        sheet={sheet}
        run={(request) => runToolOnDraft(draft, { targetNow, save, ...request })}
        goBack={() => void goBack()}
        keep={(answer) => addAnswerToDraft(draft, answer)}
      />
    </WritingSheet>
  )
}

/** Applies the answer of a writing tool to the new note. */
async function addAnswerToDraft(draft: NoteDraft, answer: AiAnswer): Promise<void> {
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
