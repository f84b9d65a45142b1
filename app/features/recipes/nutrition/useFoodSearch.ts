import { useClient } from '@fendles/app/base/library/useClient'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { useDebounced } from '@fendles/app/parts/places/search/useDebounced'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'
import { keepPreviousData, useQuery } from '@tanstack/react-query'

const DEBOUNCE_MS = 250
const MAX_QUERY_LENGTH = 80

/** Foods without an id can't be chosen. */
type FoundFood = FoodRecord & { id: number }

export function useFoodSearch(typed: string) {
  const client = useClient()
  const isOnline = useOnline()
  const words = typed.replace(/\s+/g, ' ').trim().slice(0, MAX_QUERY_LENGTH).trim()
  const query = useDebounced(words, DEBOUNCE_MS)
  const { data, isFetching, isError, refetch } = useQuery({
    queryKey: ['foodSearch', query],
    queryFn: () => openRecipeNetwork(client).searchFoods(query),
    enabled: isOnline && query !== '',
    retry: 1,
    placeholderData: keepPreviousData,
  })
  const status = () => {
    if (words === '') return 'nothing'
    if (!isOnline) return 'offline'
    if (isFetching || words !== query) return 'looking'
    return isError ? 'failed' : 'found'
  }
  const foods = words === '' ? [] : (data ?? [])
  return {
    foods: foods.filter((food): food is FoundFood => typeof food.id === 'number'),
    status: status(),
    retry: () => void refetch(),
  } as const
}
