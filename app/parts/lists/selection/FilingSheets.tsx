import type { FendleId } from '@fendles/core/ids/recordId'
import { FendlePickerSheet } from '../../fendles/picker/FendlePickerSheet'

export type FendleChoice = {
  visible: boolean
  /** The fendles that all the picked rows are on. */
  sharedIds: readonly FendleId[]
  onFile(chosen: readonly FendleId[]): void
  onClose(): void
}

/** In which the person chooses fendles for the picked rows. */
export function FendleChoiceSheet({ visible, sharedIds, onFile, onClose }: FendleChoice) {
  return (
    <FendlePickerSheet
      visible={visible}
      noteId={null}
      currentIds={sharedIds}
      mode={{ kind: 'choose', onDone: onFile }}
      onClose={onClose}
    />
  )
}

export type Move = {
  visible: boolean
  /** The one whose page the list is on. */
  fendleId: FendleId | null
  onMove(fendleId: FendleId): void
  onClose(): void
}

/** In which the person chooses where the picked notes go from a fendle. */
export function MoveSheet({ visible, fendleId, onMove, onClose }: Move) {
  return (
    <FendlePickerSheet
      visible={visible}
      noteId={null}
      currentIds={fendleId === null ? [] : [fendleId]}
      mode={{ kind: 'move', onMove }}
      onClose={onClose}
    />
  )
}
