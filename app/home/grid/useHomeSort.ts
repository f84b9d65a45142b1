import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { useStringPref } from '../../preferences/useStringPref'
import { type HomeSort, homeSortOf, homeSorts } from './homeSorts'

/** How the tiles are sorted; null until that is known. */
export function useHomeSort() {
  const { value, isLoading, setValue } = useStringPref('pref_home_sort')
  const sorts = Object.keys(homeSorts) as HomeSort[]
  const chooseSort = () => {
    const options = [...Object.values(homeSorts), 'Cancel']
    const menu = { title: 'Sort fendles by', options, cancelButtonIndex: sorts.length }
    showChoiceMenu(menu, (chosen) => {
      const sort = chosen === undefined ? undefined : sorts[chosen]
      if (sort) setValue(sort)
    })
  }
  return { sort: isLoading ? null : homeSortOf(value), chooseSort }
}
