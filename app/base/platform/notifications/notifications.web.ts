import { createListeners } from '@fendles/core/values/createListeners'
import { callAt, clockNow } from '../clock/clock'
import type {
  NotificationData,
  NotificationPermission,
  NotificationPort,
  PlannedNotification,
} from './notificationPort'

/** Timers pause while a laptop sleeps. After it wakes, a notification is at most this late. */
const MAX_TIMER_MS = 60_000

type Waiting = { notification: PlannedNotification; stop: () => void }

const waiting = new Map<string, Waiting>()
const shown = new Map<string, Notification>()
const taps = createListeners<[id: string, data: NotificationData]>()

/** On Android, pages can't show notifications directly, and are suspended soon after they are hidden. */
const canNotify = 'Notification' in globalThis && !/Android/.test(navigator.userAgent)

/** In a browser, notifications only appear while the page is open. */
export const notifications: NotificationPort = {
  permission,
  async askPermission() {
    // Ignores the answer, because some browsers return "default" even if notifications are permanently blocked.
    if (canNotify) await Notification.requestPermission()
    return permission()
  },

  // The open page shows reminders itself, so it needs no push notifications.
  pushToken: async () => null,

  planned: async () => [...waiting.values()].map(({ notification }) => notification),
  async plan(notification, { instant }) {
    cancel(notification.id)
    waitFor(notification, Date.parse(instant))
  },
  cancel: async (id) => cancel(id),
  shownIds: async () => [...shown.keys()],
  async removeAll() {
    for (const id of waiting.keys()) cancel(id)
    for (const notification of shown.values()) notification.close()
    shown.clear()
  },

  // Only needed to hide push notifications that repeat a local one. Browsers get no push notifications.
  onArrival() {},
  onTap: taps.subscribe,
}

async function permission(): Promise<NotificationPermission> {
  const answer = canNotify ? Notification.permission : 'denied'
  if (answer === 'default') return 'open'
  return answer === 'granted' ? 'granted' : 'refused'
}

function waitFor(notification: PlannedNotification, instant: number): void {
  const stop = callAt(Math.min(instant, clockNow() + MAX_TIMER_MS), (now) => {
    if (now < instant) waitFor(notification, instant)
    else show(notification)
  })
  waiting.set(notification.id, { notification, stop })
}

function cancel(id: string): void {
  waiting.get(id)?.stop()
  waiting.delete(id)
}

function show({ id, title, body, data }: PlannedNotification): void {
  waiting.delete(id)
  const notification = new Notification(title, { body, tag: id })
  shown.set(id, notification)
  notification.onclose = () => shown.delete(id)
  notification.onclick = () => {
    window.focus()
    notification.close()
    taps.tell(id, data)
  }
}
