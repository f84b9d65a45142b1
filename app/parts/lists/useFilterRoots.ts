import type { FendleId } from '@fendles/core/ids/recordId'
import type { PickerRoot } from '@fendles/design/pickers/fendleFilterRows'
import { useEveryFendle } from '../sharing/everyFendle'
import { useFendleSharing } from '../sharing/useFendleSharing'
import { fendleRoots } from './filterSections'

/**
 * The fendles in `counts`, for a filter by fendle. Names the owners of other people's fendles, because these can have
 * the same names as the person's own.
 */
export function useFilterRoots(
  counts: ReadonlyMap<string, number>,
  pickedId: FendleId | null,
): PickerRoot[] {
  const { data: tree } = useEveryFendle()
  const sharingOf = useFendleSharing()
  const picked = pickedId ? [pickedId] : []
  return fendleRoots(tree, { all: counts, counts, picked }).map((root) => {
    const sharing = sharingOf(root.id)
    return sharing?.kind === 'by' ? { ...root, about: sharing.spokenLabel } : root
  })
}
