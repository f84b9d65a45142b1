import { useStringPref } from '../../base/preferences/useStringPref'
import type { GroupedBy } from './shoppingView'

/** Null until it is known. */
export function useGroupedBy(): { groupedBy: GroupedBy | null; groupBy(by: GroupedBy): void } {
  const { value, isLoading, setValue } = useStringPref('pref_shopping_grouped_by')
  const groupedBy = value === 'recipe' ? 'recipe' : 'aisle'
  return { groupedBy: isLoading ? null : groupedBy, groupBy: setValue }
}
