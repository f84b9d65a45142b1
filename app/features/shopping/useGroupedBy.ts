import { useLibraryFact } from '../../base/library/useLibraryFact'
import type { GroupedBy } from './shoppingView'

/** `groupedBy` is null while it is loading. */
export function useGroupedBy(): { groupedBy: GroupedBy | null; groupBy(by: GroupedBy): void } {
  const { value, isLoading, setValue } = useLibraryFact('pref_shopping_grouped_by')
  const groupedBy = value === 'recipe' ? 'recipe' : 'aisle'
  return { groupedBy: isLoading ? null : groupedBy, groupBy: setValue }
}
