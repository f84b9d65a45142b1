import { idFrom } from '@fendles/core/ids/recordId'
import { showMessage } from '../../../base/frame/appMessage'
import { openCook } from '../../../base/frame/navigation/openCook'
import type { Alarm } from '../../../base/platform/alarmPort'
import { stopRinging } from '../../../base/platform/alarmSound'
import type { NotificationData } from '../../../base/platform/notificationPort'
import { TIMER_ALARM } from './timerAlarms'

/** Shows in the app what the system doesn't show by itself. */
export function tellTimer({ title, body, data }: Alarm): void {
  const action = { label: 'Open', onPress: () => openTimer(data) }
  showMessage({ kind: 'receipt', text: `${title}. ${body}`, action })
}

/** Opens the cook that a timer's notice belongs to. Gives whether it was one. */
export function openTimer({ type, recipeId }: NotificationData): boolean {
  if (type !== TIMER_ALARM || typeof recipeId !== 'string') return false
  stopRinging()
  openCook(idFrom(recipeId))
  return true
}
