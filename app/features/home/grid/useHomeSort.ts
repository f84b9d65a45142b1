import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import { type HomeSort, readHomeSort, writeHomeSort } from './homeSorts'
import type { HomeView } from './homeViews'

/** `sort` is null until the setting has loaded. */
export function useHomeSort(view: HomeView) {
  const { value, isLoading, setValue } = useLibraryFact(`pref_home_sort:${view}`)
  return {
    sort: isLoading ? null : readHomeSort(value, view),
    setSort: (sort: HomeSort) => setValue(writeHomeSort(sort)),
  }
}
