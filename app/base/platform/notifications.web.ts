import { createListeners } from '@fendles/core/values/createListeners'
import { clockNow, waitForChange } from './clock'
import type {
  NotificationData,
  NotificationPermission,
  NotificationPort,
  PlannedNotification,
} from './notificationPort'

/** Timers stand still while a laptop sleeps, so none may run for longer. */
const MAX_TIMER_MS = 60_000

type Waiting = { notification: PlannedNotification; stop: () => void }

const waiting = new Map<string, Waiting>()
const shown = new Map<string, Notification>()
const taps = createListeners<[id: string, data: NotificationData]>()

/** On Android a page may show none by itself, and sleeps soon after one has looked away. */
const canNotify = 'Notification' in globalThis && !/Android/.test(navigator.userAgent)

/** A browser shows notifications for as long as the page is open. */
export const notifications: NotificationPort = {
  permission,
  async askPermission() {
    // Where notifications are blocked for good, some browsers answer as if nobody had been asked.
    if (canNotify) await Notification.requestPermission()
    return permission()
  },

  // Reminders come from the open page itself.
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

  // Nothing is pushed to a page, so nothing can arrive twice.
  onArrival() {},
  onTap: taps.subscribe,
}

async function permission(): Promise<NotificationPermission> {
  const answer = canNotify ? Notification.permission : 'denied'
  if (answer === 'default') return 'open'
  return answer === 'granted' ? 'granted' : 'refused'
}

function waitFor(notification: PlannedNotification, instant: number): void {
  const stop = waitForChange(Math.min(instant, clockNow() + MAX_TIMER_MS), (now) => {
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
