import { queryOptions, useQuery } from '@tanstack/react-query'
import { TAB_QUERY_KEEP, useTabSubscribed } from '../frame/tabs/tabQueries'
import { getPref } from './preferences'

export const prefQueryKey = (name: string) => ['prefs', name]

export const prefQuery = (name: string) =>
  queryOptions({
    queryKey: prefQueryKey(name),
    queryFn: () => getPref(name),
    gcTime: TAB_QUERY_KEEP,
  })

export function usePrefQuery(name: string) {
  return useQuery({ ...prefQuery(name), subscribed: useTabSubscribed() })
}
