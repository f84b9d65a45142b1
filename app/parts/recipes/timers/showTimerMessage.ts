import { appLog } from '@fendles/app/base/frame/appLog'
import { isOffered, showMessage, withdrawOffer } from '@fendles/app/base/frame/appMessage'
import { openCook } from '@fendles/app/base/frame/navigation/openCook'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { phoneClient, phoneClientIfOpen } from '@fendles/app/base/library/phoneClient'
import type { Alarm } from '@fendles/app/base/platform/notifications/alarmPort'
import { stopRinging } from '@fendles/app/base/platform/notifications/alarmSound'
import type { NotificationData } from '@fendles/app/base/platform/notifications/notificationPort'
import { readOnce } from '@fendles/client/reads/makeRead'
import { openCooksRead } from '@fendles/client/recipes/timersRead'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { TIMER_ALARM } from './timerAlarms'

/** For a message that stays until it is answered. At the top, it would cover the buttons of cooking mode. */
export const UNTIL_ANSWERED = {
  kind: 'receipt',
  side: 'foot',
  minWindowMs: Number.POSITIVE_INFINITY,
} as const

type Shown = { alarms: readonly Alarm[]; action: { label: string; onPress(): void } }

let shown: Shown | null = null

/**
 * Shows ringing alarms inside the app until the person answers them. Dishes are often ready at the same time, so one
 * message lists all alarms.
 */
export function showTimerMessage(...alarms: Alarm[]): void {
  if (alarms.length === 0) return
  const ids = new Set(alarms.map(({ id }) => id))
  const others = unanswered().filter(({ id }) => !ids.has(id))
  show([...others, ...alarms].sort((a, b) => a.at - b.at))
}

/** Removes alarms from the message whose timers were answered elsewhere, for example in cooking mode. */
export function keepInTimerMessage(isRinging: (alarm: Alarm) => boolean): void {
  const alarms = unanswered()
  const left = alarms.filter(isRinging)
  if (left.length < alarms.length) show(left)
}

function unanswered(): readonly Alarm[] {
  return shown && isOffered(shown.action) ? shown.alarms : []
}

function show(alarms: readonly Alarm[]): void {
  if (shown) withdrawOffer(shown.action)
  const [first] = alarms
  if (!first) return
  const open = () => {
    openTimer(first.data)
    show(alarms.filter(({ data }) => data.recipeId !== first.data.recipeId))
  }
  // The recipe can't be opened while the library is still opening, or is open in another window.
  const action = phoneClientIfOpen()
    ? { label: 'Open', onPress: open }
    : { label: 'OK', onPress: stopRinging }
  shown = { alarms, action }
  const text = alarms.map(({ title, body }) => `${title}. ${body}`).join('\n')
  showMessage({ ...UNTIL_ANSWERED, text, action })
}

/** Returns false for notifications that don't belong to a timer. */
export function openTimer({ type, recipeId }: NotificationData): boolean {
  if (type !== TIMER_ALARM || typeof recipeId !== 'string') return false
  stopRinging()
  openCookOrRecipe(idFrom(recipeId)).catch((error) =>
    appLog.error('timers.open', { cause: String(error) }),
  )
  return true
}

/** If cooking has ended, opens the recipe instead, because cooking mode would start a new session. */
async function openCookOrRecipe(recipeId: ThingId): Promise<void> {
  const [cook] = await readOnce(phoneClient().db, openCooksRead(recipeId))
  if (cook) openCook(recipeId)
  else openThing({ thingId: recipeId, kind: 'recipe' })
}
