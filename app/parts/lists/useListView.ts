import { useQueryClient } from '@tanstack/react-query'
import { appLog } from '../../base/frame/appLog'
import { setPref } from '../../base/preferences/preferences'
import { prefQueryKey, usePrefQuery } from '../../base/preferences/prefQuery'
import type { ListRow, ListTable, ListView } from './listTable'
import { readListView, writeListView } from './listViewText'

export type ListChoices = {
  view: ListView
  /** What was chosen before is known, so the list can show without changing its order at once. */
  isKnown: boolean
  change: ChangeView
}

/** With a function, of two quick taps the second knows what the first one chose. */
export type ChangeView = (
  change: Partial<ListView> | ((latest: ListView) => Partial<ListView>),
) => void

/** How the person wants to see a list. Its order and groups stay so on this phone. */
export function useListView<Row extends ListRow>(table: ListTable<Row>): ListChoices {
  const pref = `pref_list_view:${table.name}`
  const queryKey = prefQueryKey(pref)
  const cache = useQueryClient()
  const { data: stored = null, isPending } = usePrefQuery(pref)
  const change: ChangeView = (change) => {
    // From the cache, since what was drawn last may be older.
    const latest = readListView(cache.getQueryData<string | null>(queryKey) ?? null, table)
    const part = typeof change === 'function' ? change(latest) : change
    const text = writeListView({ ...latest, ...part })
    void cache.cancelQueries({ queryKey })
    cache.setQueryData(queryKey, text)
    setPref(pref, text).catch((error) =>
      appLog.warn('lists.remember_view', { cause: String(error) }),
    )
  }
  return { view: readListView(stored, table), isKnown: !isPending, change }
}
