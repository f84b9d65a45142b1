import { appLog } from '@fendles/app/base/frame/appLog'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { meQuery } from '@fendles/app/base/person/personRecord'
import type { NotificationPermission } from '@fendles/app/base/platform/notifications/notificationPort'
import { notifications } from '@fendles/app/base/platform/notifications/notifications'
import { queryOptions, useQuery } from '@tanstack/react-query'

export const permissionQuery = queryOptions({
  queryKey: ['notificationPermission'],
  queryFn: notifications.permission,
  // Checked each time, because people change the permission in the phone's settings.
  staleTime: 0,
})

/** Undefined until it is known. */
export function useReminderPermission(): NotificationPermission | undefined {
  return useQuery(permissionQuery).data
}

/** Call this only when a person expects notifications, because iPhones ask for the permission only once. */
export async function requestReminderPermission(): Promise<void> {
  try {
    queryClient.setQueryData(permissionQuery.queryKey, await notifications.askPermission())
  } catch (error) {
    appLog.error('reminders.ask', { cause: String(error) })
  }
}

/** Call this when a person sets a due date, because tasks have reminders by default. */
export async function requestPermissionForDueDate(): Promise<void> {
  if (queryClient.getQueryData(meQuery.queryKey)?.remindTasks !== false)
    await requestReminderPermission()
}
