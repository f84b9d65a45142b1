import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { notifications } from '@fendles/app/base/platform/notifications'
import { askToRemind } from '../../tasks/day/reminderPermission'

let isTold = false

/** Asks for notifications, and says once what it means to have none. The timer runs meanwhile. */
export function warnIfUnheard(): void {
  warn().catch((error) => appLog.warn('timers.permission', { cause: String(error) }))
}

async function warn(): Promise<void> {
  await askToRemind()
  if (isTold || (await notifications.permission()) === 'granted') return
  isTold = true
  const text = 'Notifications are off, so timers ring only while Fendles is open'
  showMessage({ kind: 'receipt', text })
}
