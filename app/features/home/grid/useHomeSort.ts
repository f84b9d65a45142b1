import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import type { HomeFace } from './homeFaces'
import { type HomeSort, readHomeSort, writeHomeSort } from './homeSorts'

/** The sort order of the tiles. Null until it has been read. */
export function useHomeSort(face: HomeFace) {
  const { value, isLoading, setValue } = useStringPref(`pref_home_sort:${face}`)
  return {
    sort: isLoading ? null : readHomeSort(value, face),
    setSort: (sort: HomeSort) => setValue(writeHomeSort(sort)),
  }
}
