import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { notifications } from '@fendles/app/base/platform/notifications/notifications'
import { requestReminderPermission } from '../../tasks/day/reminderPermission'

let hasWarned = false

/**
 * Asks for permission to show notifications. If it is denied, explains the consequence once. The timer doesn't wait for
 * the answer.
 */
export function warnIfNotificationsAreOff(): void {
  warn().catch((error) => appLog.warn('timers.permission', { cause: String(error) }))
}

async function warn(): Promise<void> {
  await requestReminderPermission()
  if (hasWarned || (await notifications.permission()) === 'granted') return
  hasWarned = true
  const text = 'Notifications are off, so timers ring only while Fendles is open'
  showMessage({ kind: 'receipt', text })
}
