import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useQueryClient } from '@tanstack/react-query'
import { useState, useSyncExternalStore } from 'react'
import { appLog } from '../../base/frame/appLog'
import { writeFact } from '../../base/library/libraryFacts'
import { libraryFactQuery, useLibraryFact } from '../../base/library/useLibraryFact'
import type { ListFilters, ListRow, ListTable, ListView } from './listTable'
import { readListView, writeListView } from './listViewText'

export type ListChoices = {
  view: ListView
  /** The stored settings have been loaded. Lists wait for this, because their order could change a moment later. */
  isKnown: boolean
  change: ChangeView
}

/** Pass a function if the change depends on the current settings, so that two quick taps build on each other. */
export type ChangeView = (
  change: Partial<ListView> | ((latest: ListView) => Partial<ListView>),
) => void

/**
 * The person's sorting, grouping and filters for a list, stored on this phone. If `narrowedTo` is given, the page
 * starts with those filters, and changes to the filters aren't stored.
 */
export function useListView<Row extends ListRow>(
  table: ListTable<Row>,
  narrowedTo: ListFilters | null = null,
): ListChoices {
  const fact = `pref_list_view:${table.name}`
  const { queryKey } = libraryFactQuery(fact)
  const cache = useQueryClient()
  const { value, isLoading } = useLibraryFact(fact)
  const [pageFilters] = useState(() => createObservableValue(narrowedTo))
  const currentFilters = useSyncExternalStore(pageFilters.subscribe, pageFilters.get)
  const change: ChangeView = (update) => {
    // Read from the cache, because the rendered value may be out of date.
    const kept = readListView(cache.getQueryData(queryKey) ?? null, table)
    const latest = withFilters(kept, pageFilters.get())
    const next = { ...latest, ...(typeof update === 'function' ? update(latest) : update) }
    if (pageFilters.get()) pageFilters.set(next.filters)
    const text = writeListView(pageFilters.get() ? { ...next, filters: kept.filters } : next)
    void cache.cancelQueries({ queryKey })
    cache.setQueryData(queryKey, text)
    writeFact(fact, text).catch((error) =>
      appLog.warn('lists.remember_view', { cause: String(error) }),
    )
  }
  const view = withFilters(readListView(value, table), currentFilters)
  return { view, isKnown: !isLoading, change }
}

function withFilters(view: ListView, filters: ListFilters | null): ListView {
  return filters ? { ...view, filters } : view
}
