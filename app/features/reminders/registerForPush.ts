import { QueryObserver } from '@tanstack/react-query'
import { Platform } from 'react-native'
import { api } from '../../base/api/api'
import { appLog } from '../../base/frame/appLog'
import { queryClient } from '../../base/library/queryClient'
import { getInstallId } from '../../base/platform/device-storage/installId'
import { notifications } from '../../base/platform/notifications/notifications'
import { permissionQuery } from '../../parts/tasks/day/reminderPermission'
import { pushTarget } from './pushTarget'

export function registerForPush(): () => void {
  let isOver = false
  let hasBegun = false

  async function register(): Promise<void> {
    const token = await notifications.pushToken()
    if (token === null) return
    const isPad = Platform.OS === 'ios' && Platform.isPad
    const target = pushTarget({
      installId: await getInstallId(),
      token,
      platform: Platform.OS,
      isPad,
    })
    // Somebody else may be signed in by now.
    if (target !== null && !isOver) await api.registerNotificationTarget(target)
  }

  const stopFollowing = new QueryObserver(queryClient, permissionQuery).subscribe(({ data }) => {
    if (data !== 'granted' || hasBegun) return
    hasBegun = true
    register().catch((error) => appLog.warn('reminders.register_push', { cause: String(error) }))
  })
  return () => {
    isOver = true
    stopFollowing()
  }
}
