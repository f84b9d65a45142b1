import { useStringPref } from '../../base/preferences/useStringPref'
import type { GroupedBy } from './shoppingView'

export function useGroupedBy(): { groupedBy: GroupedBy; groupBy(by: GroupedBy): void } {
  const { value, setValue } = useStringPref('pref_shopping_grouped_by')
  return { groupedBy: value === 'recipe' ? 'recipe' : 'aisle', groupBy: setValue }
}
