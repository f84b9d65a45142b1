import { useQueryClient } from '@tanstack/react-query'
import { appLog } from '../frame/appLog'
import { setPref } from '../preferences/preferences'
import { prefQueryKey, usePrefQuery } from '../preferences/prefQuery'
import type { ListRow, ListTable, ListView } from './listTable'
import { readListView } from './listViewText'

export type ListChoices = {
  view: ListView
  /** What was chosen before is known, so the list can show without changing its order at once. */
  isKnown: boolean
  change(change: Partial<ListView>): void
}

/** How the person wants to see a list. It stays so on this phone until they choose otherwise. */
export function useListView<Row extends ListRow>(table: ListTable<Row>): ListChoices {
  const pref = `pref_list_view:${table.name}`
  const queryKey = prefQueryKey(pref)
  const cache = useQueryClient()
  const { data: stored = null, isPending } = usePrefQuery(pref)
  const change = (part: Partial<ListView>) => {
    // From the cache, since of two quick taps the second would not know the first yet.
    const latest = readListView(cache.getQueryData<string | null>(queryKey) ?? null, table)
    const text = JSON.stringify({ ...latest, ...part })
    void cache.cancelQueries({ queryKey })
    cache.setQueryData(queryKey, text)
    setPref(pref, text).catch((error) =>
      appLog.warn('lists.remember_view', { cause: String(error) }),
    )
  }
  return { view: readListView(stored, table), isKnown: !isPending, change }
}
