import { noteTextChangesRead } from '@fendles/client/reads/noteTextChanges'
import {
  dismissNoteTextChange,
  undoNoteTextChange,
} from '@fendles/client/writes/notes/noteTextChanges'
import type { NoteId } from '@fendles/core/ids/recordId'
import { whyNotUndone } from '../../../base/frame/changeWithUndo'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { useClient } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { usePhoneSection } from '../../../parts/editor/sections/usePhoneSection'
import { noteTextChangeLine } from './noteTextChange'

/** Says under a note what was last changed in its words for the person, and offers the way back. */
export function NoteTextChangeLine({ noteId }: { noteId: NoteId }) {
  const client = useClient()
  const { data: told } = useRead(noteTextChangesRead(noteId), noteTextChangeLine)

  async function answer(key: string): Promise<void> {
    if (!told) return
    const { id, before, after } = told.change
    if (key === 'dismiss') {
      await client.write(dismissNoteTextChange, id)
      return
    }
    const undoing = client.write(undoNoteTextChange, { id, noteId, before, after })
    await succeedsOrTells(undoing, whyNotUndone)
  }
  usePhoneSection(
    told && {
      section: {
        kind: 'actions',
        text: told.line,
        buttons: [
          { key: 'undo', text: told.undo },
          { key: 'dismiss', text: 'Dismiss' },
        ],
      },
      order: 65,
      isBefore: false,
      onPress: answer,
    },
  )
  return null
}
