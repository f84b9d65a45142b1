import type { FendleScope } from '@fendles/client/reads/fendlePage'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { FendlePickerSheet } from '../../fendles/picker/FendlePickerSheet'
import { useEveryFendle } from '../../sharing/everyFendle'
import { moveNotesConfirmation } from './moveNotesConfirmation'

export type FendleChoice = {
  visible: boolean
  /** Null if the selected items are things, such as recipes, instead of notes. */
  noteIds: readonly NoteId[] | null
  /** Set if the selected items are things of this kind, so that each fendle shows how many it has. */
  countedKind?: ThingKind
  /** Fendles that all selected items are on. */
  commonIds: readonly FendleId[]
  /** Fendles that only some of the selected items are on. */
  partlyIds: readonly FendleId[]
  onFile(chosen: readonly FendleId[], removed: readonly FendleId[]): void
  onClose(): void
}

export function FendleChoiceSheet({ commonIds, partlyIds, onFile, ...sheet }: FendleChoice) {
  return (
    <FendlePickerSheet
      {...sheet}
      currentIds={commonIds}
      mode={{ kind: 'choose', onDone: onFile, partlyIds }}
    />
  )
}

export type Move = {
  visible: boolean
  /** Undefined if the list isn't on a fendle's page. */
  from: FendleScope | undefined
  noteIds: readonly NoteId[]
  onMove(fendleId: FendleId): void
  onClose(): void
}

export function MoveSheet({ visible, from, noteIds, onMove, onClose }: Move) {
  const { data: tree } = useEveryFendle()
  if (!from) return null
  const noteCount = noteIds.length
  const confirm = (to: FendleId) => moveNotesConfirmation({ tree, noteCount, from, to })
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
