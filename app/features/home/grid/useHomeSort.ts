import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import { type HomeSort, readHomeSort, writeHomeSort } from './homeSorts'
import type { HomeView } from './homeViews'

/** `sort` is null until the setting has loaded. */
export function useHomeSort(view: HomeView) {
  const { value, isLoading, setValue } = useStringPref(`pref_home_sort:${view}`)
  return {
    sort: isLoading ? null : readHomeSort(value, view),
    setSort: (sort: HomeSort) => setValue(writeHomeSort(sort)),
  }
}
