import { useQuery } from '@tanstack/react-query'
import { TAB_QUERY_KEEP, useTabSubscribed } from '../frame/tabs/tabQueries'
import { getPref } from './preferences'

export const prefQueryKey = (name: string) => ['prefs', name]

/** The stored text of a preference. All screens that show it share the one answer. */
export function usePrefQuery(name: string) {
  return useQuery({
    queryKey: prefQueryKey(name),
    queryFn: () => getPref(name),
    gcTime: TAB_QUERY_KEEP,
    subscribed: useTabSubscribed(),
  })
}
