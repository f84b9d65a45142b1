import { queryOptions, useQuery } from '@tanstack/react-query'
import { appLog } from '../../../base/frame/appLog'
import { queryClient } from '../../../base/library/queryClient'
import { meQuery } from '../../../base/person/personRecord'
import type { NotificationPermission } from '../../../base/platform/notificationPort'
import { notifications } from '../../../base/platform/notifications'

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
