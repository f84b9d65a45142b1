import type { FendleId } from '@fendles/core/ids/recordId'
import { FendleFilterPicker } from '@fendles/design/pickers/FendleFilterPicker'
import { useFendleCounts } from '../../parts/fendles/fendleReads'
import { useOthersFendleCounts } from '../../parts/fendles/othersFendles'
import { useFilterRoots } from '../../parts/lists/useFilterRoots'

type Props = {
  visible: boolean
  onClose(): void
  fendleId: FendleId | null
  onPick(fendleId: FendleId | null): void
}

export function SearchFendlePicker({ visible, onClose, fendleId, onPick }: Props) {
  const { data: ownCounts } = useFendleCounts()
  const counts = new Map([...ownCounts, ...useOthersFendleCounts()])
  const roots = useFilterRoots(counts, fendleId)
  return (
    <FendleFilterPicker
      visible={visible}
      onClose={onClose}
      roots={roots}
      noun="note"
      isAllSelected={fendleId === null}
      onPick={onPick}
    />
  )
}
