import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { Sql } from '@fendles/core/schema/sql'
import { openNote } from '../../../base/frame/navigation/openNote'
import { useClient } from '../../../base/library/useClient'
import { openNoteBox } from '../../../parts/capture/quickAddBox'
import { runToolOnDraft } from '../../../parts/writing/runWritingTool'
import type { NoteAiSheetState } from '../../../parts/writing/useNoteAiSheet'
import { WritingSheet, WritingTools } from '../../../parts/writing/WritingSheet'
import { keepInDraft } from './keepInDraft'

type Props = { draft: NoteDraft; sheet: NoteAiSheetState }

/** The writing tools for a new note. What else a model can do needs a note that is saved. */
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
        run={(wish) => runToolOnDraft(draft, { targetNow, save, ...wish })}
        goBack={() => void goBack()}
        keep={(answer) => keepInDraft(draft, answer)}
      />
    </WritingSheet>
  )
}
