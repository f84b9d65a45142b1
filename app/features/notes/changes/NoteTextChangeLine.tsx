import { whyNotUndone } from '@fendles/app/base/frame/changeWithMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { noteTextChangesRead } from '@fendles/client/reads/notes/noteTextChanges'
import {
  dismissNoteTextChange,
  undoNoteTextChange,
} from '@fendles/client/writes/notes/noteTextChanges'
import type { NoteId } from '@fendles/core/ids/recordId'
import { noteTextChangeLine } from './noteTextChange'

/** Describes the automatic change that gave the note its current text, and offers to undo it. Shown below the text. */
export function NoteTextChangeLine({ noteId }: { noteId: NoteId }) {
  const client = useClient()
  const { data: message } = useRead(noteTextChangesRead(noteId), noteTextChangeLine)

  async function answer(key: string): Promise<void> {
    if (!message) return
    const { id, before, after } = message.change
    if (key === 'dismiss') {
      await client.write(dismissNoteTextChange, id)
      return
    }
    const undoing = client.write(undoNoteTextChange, { id, noteId, before, after })
    await succeedsOrShowsError(undoing, whyNotUndone)
  }
  useNotePageSection(
    message && {
      section: {
        kind: 'actions',
        text: message.line,
        buttons: [
          { key: 'undo', text: message.undo },
          { key: 'dismiss', text: 'Dismiss' },
        ],
      },
      name: 'textChange',
      onPress: answer,
    },
  )
  return null
}
