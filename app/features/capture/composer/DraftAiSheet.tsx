import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { SheetShell } from '@fendles/design'
import { useKeyboardGatedVisible } from '@fendles/design/keyboard/useKeyboardGatedVisible'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { openNote } from '../../../base/frame/navigation/openNote'
import { useClient } from '../../../base/library/useClient'
import { useAiConsent } from '../../../base/person/aiConsent'
import { openAiSettings } from '../../../base/person/aiOffMessage'
import { ProposalPart } from '../../../parts/writing/ProposalPart'
import { runToolOnDraft } from '../../../parts/writing/runWritingTool'
import { ToolsPart } from '../../../parts/writing/ToolsPart'
import type { NoteAiSheetState } from '../../../parts/writing/useNoteAiSheet'
import { useLateAnswers, useWriting } from '../../../parts/writing/useWriting'
import { openNoteBox } from '../quick-add/quickAddBox'
import { keepInDraft } from './keepInDraft'

type Props = { draft: NoteDraft; sheet: NoteAiSheetState }

/** The writing tools for a new note. What else a model can do needs a note that is saved. */
export function DraftAiSheet({ draft, sheet }: Props) {
  const visible = useKeyboardGatedVisible(sheet.isOpen)
  useLateAnswers(draft.noteId, sheet)
  return (
    <AppSheet visible={visible} onClose={sheet.close} onDismissed={sheet.onDismissed}>
      <DraftTools draft={draft} sheet={sheet} />
    </AppSheet>
  )
}

function DraftTools({ draft, sheet }: Props) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const { target, save, targetNow } = sheet
  const { noteId } = draft

  async function goBack(): Promise<void> {
    const isSaved = await client.db.get('SELECT 1 FROM items WHERE id = ?', [noteId])
    if (isSaved) openNote(noteId)
    else openNoteBox()
  }
  const { running, proposal, start, end } = useWriting(noteId, {
    run: (wish) => runToolOnDraft(draft, { targetNow, save, ...wish }),
    goBack: () => void goBack(),
  })

  if (proposal) {
    return (
      <ProposalPart
        proposal={proposal}
        onKeep={(answer) => {
          sheet.finish()
          end()
          void keepInDraft(draft, answer)
        }}
        onDismiss={end}
      />
    )
  }
  const onOpenSettings = () => {
    sheet.finish()
    afterSheetDismissed(openAiSettings)
  }
  return (
    <SheetShell label="AI actions" testID="ai-sheet">
      <ToolsPart
        target={target}
        running={running}
        isAiOff={isAiOff}
        onOpenSettings={onOpenSettings}
        onRun={start}
      />
    </SheetShell>
  )
}
