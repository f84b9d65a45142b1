import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { TAB_QUERY_KEEP, useTabSubscribed } from '../frame/tabs/tabQueries'
import { queryClient } from '../library/queryClient'
import { resolveReportedTimezone } from './reportedTimezone'

const zoneQuery = queryOptions({
  queryKey: ['activeTimezone'],
  queryFn: resolveReportedTimezone,
  initialData: getDeviceTimezone,
  staleTime: 5 * 60_000,
  gcTime: TAB_QUERY_KEEP,
})

/** The zone in which the account's days begin and end. */
export function useActiveTimezone(): string {
  return useQuery({ ...zoneQuery, subscribed: useTabSubscribed() }).data
}

/** The account's zone while somebody does something, so that not every row of a list follows it. */
export function activeTimezone(): string {
  return queryClient.getQueryData(zoneQuery.queryKey) ?? getDeviceTimezone()
}

/** Once the account has another zone, because the person has travelled. */
export function followNewTimezone(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: zoneQuery.queryKey })
}
