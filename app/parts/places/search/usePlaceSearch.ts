import { api } from '@fendles/app/base/api/api'
import { useDebounced } from '@fendles/app/base/frame/useDebounced'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { cutText } from '@fendles/core/values/cutText'
import { PLACE_SEARCH_MAX_QUERY_LENGTH } from '@fendles/core/wire/placeSearch'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { canSearchPlaces, placeSearchState } from './placeSearchState'

const DEBOUNCE_MS = 400
const FRESH_MS = 5 * 60_000

export function usePlaceSearch(typed: string, near: Coordinates | null) {
  const isOnline = useOnline()
  // A pasted address can be longer, but its beginning is enough to find it.
  const terms = cutText(typed.trim(), PLACE_SEARCH_MAX_QUERY_LENGTH)
  const query = useDebounced(terms, DEBOUNCE_MS)
  const { data, isFetching, isError, refetch } = useQuery({
    // Rounded to about a kilometre, so that small movements don't cause a new search.
    queryKey: ['placeSearch', query, near && [near.lat.toFixed(2), near.lng.toFixed(2)]],
    queryFn: ({ signal }) => api.searchPlaces({ q: query, ...near }, signal),
    enabled: canSearchPlaces(query, isOnline),
    staleTime: FRESH_MS,
    retry: 1,
    placeholderData: keepPreviousData,
  })
  const isLooking = isFetching || terms !== query
  return {
    results: data?.results ?? [],
    isLooking,
    state: placeSearchState({ query: terms, isOnline, isLooking, isError, answer: data }),
    retry: () => void refetch(),
  }
}
