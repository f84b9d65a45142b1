import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openCook } from '@fendles/app/base/frame/navigation/openCook'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { phoneClient, phoneClientIfOpen } from '@fendles/app/base/library/phoneClient'
import type { Alarm } from '@fendles/app/base/platform/notifications/alarmPort'
import { RING_MS, stopRinging } from '@fendles/app/base/platform/notifications/alarmSound'
import type { NotificationData } from '@fendles/app/base/platform/notifications/notificationPort'
import { readOnce } from '@fendles/client/reads/makeRead'
import { openCookRead } from '@fendles/client/recipes/timersRead'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { TIMER_ALARM } from './timerAlarms'

/** Shows a ringing alarm inside the app. Phones only need this while notifications are off. */
export function showTimerMessage({ title, body, data }: Alarm): void {
  // The recipe can't be opened while the library is still opening, or is open in another window.
  // Show "OK" then, because the next message would replace a message without a button.
  const action = phoneClientIfOpen()
    ? { label: 'Open', onPress: () => openTimer(data) }
    : { label: 'OK', onPress: stopRinging }
  showMessage({ kind: 'receipt', text: `${title}. ${body}`, action, minWindowMs: RING_MS })
}

/** Returns false for notifications that don't belong to a timer. */
export function openTimer({ type, recipeId, sessionId }: NotificationData): boolean {
  if (type !== TIMER_ALARM || typeof recipeId !== 'string') return false
  stopRinging()
  openCookOrRecipe(idFrom(recipeId), String(sessionId)).catch((error) =>
    appLog.error('timers.open', { cause: String(error) }),
  )
  return true
}

/** If the cooking session has ended, opens the recipe instead, because cooking mode would start a new session. */
async function openCookOrRecipe(recipeId: ThingId, sessionId: string): Promise<void> {
  const [cook] = await readOnce(phoneClient().db, openCookRead(sessionId))
  if (cook) openCook(recipeId)
  else openThing({ thingId: recipeId, kind: 'recipe' })
}
