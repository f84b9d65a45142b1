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
 * Alarms ring aloud, and once. Phones keep them in the list of their notifications, browsers in one
 * that all pages of the app share, so they outlive whoever planned them.
 */
export type AlarmPort = {
  /** Those still to come. */
  planned(): Promise<Alarm[]>
  /** Takes the place of one with the same id. */
  plan(alarm: Alarm): Promise<void>
  cancel(id: string): Promise<void>
  removeAll(): Promise<void>
  /** Asks the app to show an alarm that the system doesn't show by itself. */
  onRing(show: (alarm: Alarm) => void): void
}

const TIME = 'alarmAt'

/** What a notification carries, so that it is known for an alarm. */
export function alarmData({ at, data }: Alarm): NotificationData {
  return { ...data, [TIME]: at }
}

/** When an alarm rings; null for any other notification. */
export function alarmTimeIn(data: NotificationData): number | null {
  const at = data[TIME]
  return typeof at === 'number' ? at : null
}
