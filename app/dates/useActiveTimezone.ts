import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { useQuery } from '@tanstack/react-query'
import { TAB_QUERY_KEEP, useTabSubscribed } from '../frame/tabs/tabQueries'
import { resolveReportedTimezone } from './reportedTimezone'

/** The zone in which the account's days begin and end. */
export function useActiveTimezone(): string {
  const { data } = useQuery({
    queryKey: ['activeTimezone'],
    queryFn: resolveReportedTimezone,
    initialData: getDeviceTimezone,
    staleTime: 5 * 60_000,
    gcTime: TAB_QUERY_KEEP,
    subscribed: useTabSubscribed(),
    // The answer lies on the phone.
    networkMode: 'always',
  })
  return data
}
