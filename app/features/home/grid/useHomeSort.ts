import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import type { HomeFace } from './homeFaces'
import { type HomeSort, readHomeSort, writeHomeSort } from './homeSorts'

/** How the tiles of the home screen are sorted. `sort` is null until the setting has loaded. */
export function useHomeSort(face: HomeFace) {
  const { value, isLoading, setValue } = useStringPref(`pref_home_sort:${face}`)
  return {
    sort: isLoading ? null : readHomeSort(value, face),
    setSort: (sort: HomeSort) => setValue(writeHomeSort(sort)),
  }
}
