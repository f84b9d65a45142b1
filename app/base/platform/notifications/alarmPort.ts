import type { NotificationData } from './notificationPort'

export type Alarm = {
  id: string
  /** In milliseconds since 1970. */
  at: number
  title: string
  body: string
  data: NotificationData
}

/**
 * Each alarm rings once. Alarms survive a restart of the app: phones keep them as scheduled
 * notifications, and browsers keep them in local storage. On a phone without permission for
 * notifications, alarms only exist while the app is open.
 */
export type AlarmPort = {
  planned(): Promise<Alarm[]>
  /** Replaces an alarm with the same id. */
  plan(alarm: Alarm): Promise<void>
  cancel(id: string): Promise<void>
  removeAll(): Promise<void>
  /** `show` is called for each due alarm, except those that the phone rings as notifications. */
  onRing(show: (alarm: Alarm) => void): void
}

const TIME = 'alarmAt'

export function alarmData({ at, data }: Alarm): NotificationData {
  return { ...data, [TIME]: at }
}

/** Null for notifications that aren't alarms. */
export function alarmTimeIn(data: NotificationData): number | null {
  const at = data[TIME]
  return typeof at === 'number' ? at : null
}
