import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'
import { changeWithUndo } from '../../../base/frame/changeWithUndo'
import { useClient } from '../../../base/library/useClient'

type Props = { noteId: NoteId; visible: boolean; onClose(): void }

/** Writes a note that stands under this one, among its tasks. */
export function SubNoteSheet({ noteId, visible, onClose }: Props) {
  const client = useClient()
  const [text, setText] = useState('')
  const [isAdding, setAdding] = useState(false)
  const content = text.trim()

  async function add(): Promise<void> {
    if (content === '' || isAdding) return
    setAdding(true)
    const made = await changeWithUndo({
      change: () => client.write(makeNote, { content, parentNoteId: noteId }),
      undo: ({ id }) => client.write(deleteNotes, [id]),
      did: 'Added under this note',
      failed: failure({ verb: 'add', object: 'that note' }),
    })
    setAdding(false)
    if (made === null) return
    setText('')
    onClose()
  }
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <SheetShell
        look="editor"
        title="New sub-note"
        buttons={[{ label: 'Add', enabled: content !== '' && !isAdding, onPress: add }]}
        testID="sub-note-sheet"
      >
        <SheetField
          label="Stands under this note, and can be ticked off"
          value={text}
          onChangeText={setText}
          onSubmitEditing={add}
          autoFocus
          testID="sub-note-text"
        />
      </SheetShell>
    </AppSheet>
  )
}
