import { tellWithUndo } from '@fendles/app/base/frame/changeWithMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import {
  type ReportEdits,
  useReportEdits,
  useUnsavedEdits,
} from '@fendles/app/base/frame/useUnsavedEdits'
import { useClient } from '@fendles/app/base/library/useClient'
import { useTargetPeople } from '@fendles/app/parts/sharing/useTargetPeople'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { AppText, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'

type Props = { noteId: NoteId; visible: boolean; onClose(): void }

/** Adds a sub-note, which is listed among the note's tasks. */
export function SubNoteSheet({ noteId, visible, onClose }: Props) {
  const client = useClient()
  const { hasEdits, onEdits, discardAfterAsking } = useUnsavedEdits()
  async function add(content: string): Promise<void> {
    const making = client.write(makeNote, { content, parentNoteId: noteId })
    if (!(await succeedsOrShowsError(making, failure({ verb: 'add', object: 'that note' })))) return
    const { id } = await making
    onClose()
    const undo = () => client.write(deleteNotes, [id])
    afterSheetDismissed(() => tellWithUndo({ did: 'Added under this note', undo }))
  }
  return (
    <AppSheet visible={visible} busy={hasEdits} onClose={() => discardAfterAsking(onClose)}>
      {visible && <SubNoteForm noteId={noteId} onAdd={add} onEdits={onEdits} />}
    </AppSheet>
  )
}

type FormProps = {
  noteId: NoteId
  onAdd(content: string): Promise<void>
  onEdits: ReportEdits
}

function SubNoteForm({ noteId, onAdd, onEdits }: FormProps) {
  const { secondary } = useTheme().color
  const isNoteShared = useTargetPeople({ kind: 'note', id: noteId }).data.length > 1
  const [text, setText] = useState('')
  const [isAdding, setAdding] = useState(false)
  const hasText = text.trim() !== ''
  useReportEdits(hasText, onEdits)
  const canAdd = hasText && !isAdding
  async function add(): Promise<void> {
    if (!canAdd) return
    setAdding(true)
    await onAdd(text.trim())
    setAdding(false)
  }
  return (
    <SheetShell
      variant="editor"
      title="New sub-note"
      buttons={[{ label: 'Add', enabled: canAdd, onPress: add }]}
      testID="sub-note-sheet"
    >
      <AppText type="callout" color={secondary} style={styles.text}>
        It appears under this note, and you can tick it off.
        {isNoteShared && ' Only you will see it.'}
      </AppText>
      <SheetField
        label="Note"
        value={text}
        onChangeText={setText}
        onSubmitEditing={add}
        autoFocus
      />
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  text: { paddingHorizontal: layout.gutter, paddingTop: space.s3 },
})
