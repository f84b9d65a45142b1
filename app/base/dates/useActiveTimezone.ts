import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { TAB_QUERY_KEEP, useTabSubscribed } from '../frame/tabs/tabQueries'
import { queryClient } from '../library/queryClient'

const zoneQuery = queryOptions({
  queryKey: ['activeTimezone'],
  queryFn: async () => getDeviceTimezone(),
  initialData: getDeviceTimezone,
  staleTime: 5 * 60_000,
  gcTime: TAB_QUERY_KEEP,
})

/**
 * The zone in which the person's days begin and end: that of the device, also abroad without a
 * connection. The server hears of it later.
 */
export function useActiveTimezone(): string {
  return useQuery({ ...zoneQuery, subscribed: useTabSubscribed() }).data
}

/** The same zone while somebody does something, so that not every row of a list follows it. */
export function activeTimezone(): string {
  return queryClient.getQueryData(zoneQuery.queryKey) ?? getDeviceTimezone()
}

/** Whoever comes back to the app may have travelled meanwhile. */
export function followDeviceTimezone(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: zoneQuery.queryKey })
}
