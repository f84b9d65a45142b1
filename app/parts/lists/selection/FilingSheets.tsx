import type { FendleScope } from '@fendles/client/reads/fendlePage'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { FendlePickerSheet } from '../../fendles/picker/FendlePickerSheet'
import { useEveryFendle } from '../../sharing/everyFendle'
import { fendleBulkMoveConfirm } from './fendleBulkMoveConfirm'

export type FendleChoice = {
  visible: boolean
  /** The picked rows, where they are notes. */
  noteIds: readonly NoteId[] | null
  /** The fendles that all the picked rows are on. */
  sharedIds: readonly FendleId[]
  /** Those that only some of them are on. */
  partlyIds: readonly FendleId[]
  onFile(chosen: readonly FendleId[], removed: readonly FendleId[]): void
  onClose(): void
}

/** In which the person chooses fendles for the picked rows. */
export function FendleChoiceSheet({ sharedIds, partlyIds, onFile, ...sheet }: FendleChoice) {
  return (
    <FendlePickerSheet
      {...sheet}
      currentIds={sharedIds}
      mode={{ kind: 'choose', onDone: onFile, partlyIds }}
    />
  )
}

export type Move = {
  visible: boolean
  /** What the list shows of the fendle whose page it is on. */
  from: FendleScope | undefined
  noteIds: readonly NoteId[]
  onMove(fendleId: FendleId): void
  onClose(): void
}

/** In which the person chooses where the picked notes go from a fendle. */
export function MoveSheet({ visible, from, noteIds, onMove, onClose }: Move) {
  const { data: tree } = useEveryFendle()
  if (!from) return null
  const noteCount = noteIds.length
  const confirm = (to: FendleId) => fendleBulkMoveConfirm({ tree, noteCount, from, to })
  return (
    <FendlePickerSheet
      visible={visible}
      noteIds={noteIds}
      currentIds={[from.fendleId]}
      mode={{ kind: 'move', leaving: [from], onMove, confirm }}
      onClose={onClose}
    />
  )
}
