import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import { fendlePathWording } from '@fendles/core/fendles/fendlePaths'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { count } from '@fendles/core/wording/count'
import { MoveToFendleSheet } from '../../fendles/picker/MoveToFendleSheet'
import { useEveryFendle } from '../../sharing/everyFendle'

export type MoveSheetProps = {
  visible: boolean
  /** Undefined if the list isn't on a fendle's page. */
  from: FendleScope | undefined
  noteIds: readonly NoteId[]
  onMove(fendleId: FendleId): void
  onClose(): void
}

export function MoveSheet({ visible, from, noteIds, onMove, onClose }: MoveSheetProps) {
  const { data: tree } = useEveryFendle()
  if (!from) return null
  const pathOf = (id: FendleId) => fendlePathWording(tree.byId, id)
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
    <MoveToFendleSheet
      visible={visible}
      noteIds={noteIds}
      currentIds={[from.fendleId]}
      leaving={[from]}
      onMove={onMove}
      confirm={confirm}
      onClose={onClose}
    />
  )
}
