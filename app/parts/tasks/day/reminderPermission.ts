import { appLog } from '@fendles/app/base/frame/appLog'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { meQuery } from '@fendles/app/base/person/personRecord'
import type { NotificationPermission } from '@fendles/app/base/platform/notificationPort'
import { notifications } from '@fendles/app/base/platform/notifications'
import { queryOptions, useQuery } from '@tanstack/react-query'

export const permissionQuery = queryOptions({
  queryKey: ['notificationPermission'],
  queryFn: notifications.permission,
  // People change it in the system's settings, and come back.
  staleTime: 0,
})

/** Whether reminders may ring; undefined until the system has said so. */
export function useReminderPermission(): NotificationPermission | undefined {
  return useQuery(permissionQuery).data
}

/** For when a person asks to be reminded. The system shows its question only once. */
export async function askToRemind(): Promise<void> {
  try {
    queryClient.setQueryData(permissionQuery.queryKey, await notifications.askPermission())
  } catch (error) {
    appLog.error('reminders.ask', { cause: String(error) })
  }
}

/** For when a person gives a task a day, which reminds unless they turned that off. */
export async function askToRemindOfDays(): Promise<void> {
  if (queryClient.getQueryData(meQuery.queryKey)?.remindTasks !== false) await askToRemind()
}
