import { fendlesOfNoteRead } from '@fendles/client/reads/sharing/noteFendles'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { useRead } from '../../base/library/useRead'
import { FendlePickerSheet } from '../../parts/fendles/picker/FendlePickerSheet'
import { useChangeNoteFendles } from '../../parts/notes/filing/useChangeNoteFendles'

type Props = { noteId: NoteId; visible: boolean; onClose(): void }

export function MoveNoteSheet({ noteId, visible, onClose }: Props) {
  const { data: fendles } = useRead(fendlesOfNoteRead(noteId))
  const currentIds = fendles.map(({ id }) => id)
  const changeFendles = useChangeNoteFendles(noteId, currentIds)
  const moveTo = (id: FendleId) => {
    onClose()
    void changeFendles([id])
  }
  return (
    <FendlePickerSheet
      visible={visible}
      noteIds={[noteId]}
      currentIds={currentIds}
      mode={{
        kind: 'move',
        leaving: currentIds.map((fendleId) => ({ fendleId, onlyHere: true })),
        onMove: moveTo,
      }}
      onClose={onClose}
    />
  )
}
