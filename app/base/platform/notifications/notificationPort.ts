/** "open": the person can still be asked, which shows the system's dialog. */
export type NotificationPermission = 'granted' | 'refused' | 'open'

/** Don't put secrets in this data, because anyone with the phone may be able to read it. */
export type NotificationData = Record<string, unknown>

export type PlannedNotification = {
  id: string
  title: string
  body: string
  data: NotificationData
}

/**
 * `instant` is UTC text. If `clock` is set, iPhones use that local time instead, even if they are in another time zone
 * by then.
 */
export type NotificationTime = { instant: string; clock: WallClock | null }

export type WallClock = { year: number; month: number; day: number; hour: number; minute: number }

export type ArrivingNotification = { data: NotificationData; isPushed: boolean }

export type NotificationPort = {
  permission(): Promise<NotificationPermission>
  askPermission(): Promise<NotificationPermission>
  /** Null if push notifications aren't supported. */
  pushToken(): Promise<string | null>
  planned(): Promise<PlannedNotification[]>
  /** Replaces a notification with the same id. */
  plan(notification: PlannedNotification, time: NotificationTime): Promise<void>
  cancel(id: string): Promise<void>
  /** Notifications that were shown and not dismissed yet. */
  shownIds(): Promise<string[]>
  /** Removes all scheduled and visible notifications, except alarms that haven't rung yet (`alarmPort.ts`). */
  removeAll(): Promise<void>
  /** On phones, a notification that arrives while the app is open is only shown if `isWanted` returns true. */
  onArrival(isWanted: (notification: ArrivingNotification) => Promise<boolean>): void
  /** Also called for the tap that started the app. */
  onTap(tapped: (id: string, data: NotificationData) => void): () => void
}
