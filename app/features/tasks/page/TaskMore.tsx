import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { HeaderControl } from '@fendles/design'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { MoveToNoteSheet } from './MoveToNoteSheet'
import { TaskMoreSheet } from './TaskMoreSheet'
import { useConvertToNote, useMoveTaskToNote } from './taskPageActions'

type Props = { task: { id: ThingId; text: string; noteId: NoteId }; canBecomeNote: boolean }

export function TaskMore({ task, canBecomeNote }: Props) {
  const convert = useConvertToNote()
  const moveToNote = useMoveTaskToNote()
  const [sheet, setSheet] = useState<'more' | 'move' | null>(null)
  const close = () => setSheet(null)
  return (
    <>
      <HeaderControl
        glyph={MoreIcon}
        label="More"
        onPress={() => setSheet('more')}
        testID="task-more"
      />
      <TaskMoreSheet
        title={task.text}
        visible={sheet === 'more'}
        onClose={close}
        onMoveToNote={() => {
          close()
          afterSheetDismissed(() => setSheet('move'))
        }}
        onConvertToNote={
          canBecomeNote
            ? () => {
                close()
                return convert(task.id)
              }
            : undefined
        }
      />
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
