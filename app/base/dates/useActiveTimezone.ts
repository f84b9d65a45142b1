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

/** The device's current time zone, which the server may not know yet. */
export function useActiveTimezone(): string {
  return useQuery({ ...zoneQuery, subscribed: useTabSubscribed() }).data
}

/** The same zone without a subscription, for example for event handlers. */
export function activeTimezone(): string {
  return queryClient.getQueryData(zoneQuery.queryKey) ?? getDeviceTimezone()
}

/** Reads the time zone again, because the person may have travelled since the app was last open. */
export function followDeviceTimezone(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: zoneQuery.queryKey })
}
