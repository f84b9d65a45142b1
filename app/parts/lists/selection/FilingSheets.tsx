import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { count } from '@fendles/core/wording/count'
import { FendlePickerSheet } from '../../fendles/picker/FendlePickerSheet'
import { useEveryFendle } from '../../sharing/everyFendle'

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
  const pathOf = (id: FendleId) =>
    pathToFendle(tree.byId, id)
      .map(({ name }) => name)
      .join(' › ')
  const confirm = (to: FendleId) => {
    const source = pathOf(from.fendleId)
    // "Only here" is the name of the filter that hides notes on nested fendles.
    const [scope, left] = from.onlyHere
      ? [`Only here in ${source}`, `${source} itself`]
      : [source, `${source} and the fendles under it`]
    return {
      title: `Move ${count(noteIds.length, 'note')} from ${scope} to ${pathOf(to)}`,
      body: `They leave ${left}. Fendles outside stay.`,
    }
  }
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
