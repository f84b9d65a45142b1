import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { HeaderControl, Row, SheetShell } from '@fendles/design'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { MoveToNoteSheet } from './MoveToNoteSheet'
import { useConvertToNote, useMoveTaskToNote } from './taskPageActions'
import { CONVERT_TO_NOTE } from './taskWording'

type Props = { task: { id: ThingId; text: string; noteId: NoteId }; canBecomeNote: boolean }

export function TaskMore({ task, canBecomeNote }: Props) {
  const convert = useConvertToNote()
  const moveToNote = useMoveTaskToNote()
  const [sheet, setSheet] = useState<'more' | 'move' | null>(null)
  const close = () => setSheet(null)
  const chooseNote = () => {
    close()
    afterSheetDismissed(() => setSheet('move'))
  }
  const makeNote = () => {
    close()
    return convert(task.id)
  }
  return (
    <>
      <HeaderControl
        glyph={MoreIcon}
        label="More"
        onPress={() => setSheet('more')}
        testID="task-more"
      />
      <AppSheet visible={sheet === 'more'} onClose={close} hideHandle>
        <SheetShell title={task.text} onClose={close} testID="task-more-sheet">
          <Row title="Move to another note" onPress={chooseNote} last={!canBecomeNote} />
          {canBecomeNote && <Row title={CONVERT_TO_NOTE} onPress={makeNote} last />}
        </SheetShell>
      </AppSheet>
      <MoveToNoteSheet
        visible={sheet === 'move'}
        noteId={task.noteId}
        onClose={close}
        onPick={(note) => {
          close()
          return moveToNote(task.id, note)
        }}
      />
    </>
  )
}
