import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useClient } from '@fendles/app/base/library/useClient'
import { openNoteBox } from '@fendles/app/parts/capture/quickAddBox'
import { keepAnswer } from '@fendles/app/parts/writing/keepAnswer'
import { runToolOnDraft } from '@fendles/app/parts/writing/runWritingTool'
import type { NoteAiSheetState } from '@fendles/app/parts/writing/useNoteAiSheet'
import { WritingSheet, WritingTools } from '@fendles/app/parts/writing/WritingSheet'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { Sql } from '@fendles/core/schema/sql'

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
        keep={(answer) => keepAnswer(client, draft, answer)}
      />
    </WritingSheet>
  )
}
