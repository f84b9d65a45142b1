import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { useStringPref } from '../../preferences/useStringPref'
import type { HomeFace } from './homeFaces'
import { homeSorts, readHomeSort, sortsOf, writeHomeSort } from './homeSorts'

/** How the tiles are sorted; null until that is known. */
export function useHomeSort(face: HomeFace) {
  const { value, isLoading, setValue } = useStringPref(`pref_home_sort:${face}`)
  const sorts = sortsOf(face)
  const chooseSort = () => {
    const options = [...sorts.map((sort) => homeSorts[sort]), 'Cancel']
    const menu = { title: 'Sort by', options, cancelButtonIndex: sorts.length }
    showChoiceMenu(menu, (chosen) => {
      const sort = chosen === undefined ? undefined : sorts[chosen]
      if (sort) setValue(writeHomeSort(sort))
    })
  }
  return { sort: isLoading ? null : readHomeSort(value, face), chooseSort }
}
