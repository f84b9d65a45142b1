/** "open": nobody was asked yet, so asking shows the system's question. */
export type NotificationPermission = 'granted' | 'refused' | 'open'

/** What comes back with a notification. Everybody who gets hold of the phone may read it. */
export type NotificationData = Record<string, unknown>

export type PlannedNotification = {
  id: string
  title: string
  body: string
  data: NotificationData
}

/** `clock`: the time on the wall, wherever the phone is by then. `instant` is the same, as UTC text. */
export type NotificationTime = { instant: string; clock: WallClock | null }

export type WallClock = { year: number; month: number; day: number; hour: number; minute: number }

export type ArrivingNotification = { data: NotificationData; isPushed: boolean }

/** The system's notifications. Its own list is the only one: what it holds outlives the app. */
export type NotificationPort = {
  permission(): Promise<NotificationPermission>
  /** Asks the person, unless they have answered before. */
  askPermission(): Promise<NotificationPermission>
  /** How the server reaches this install while the app is closed; null where it can't. */
  pushToken(): Promise<string | null>
  /** Those still to come. */
  planned(): Promise<PlannedNotification[]>
  /** Takes the place of one with the same id. */
  plan(notification: PlannedNotification, time: NotificationTime): Promise<void>
  cancel(id: string): Promise<void>
  /** Those that came and weren't cleared away yet. */
  shownIds(): Promise<string[]>
  /** Leaves nothing of this app, neither to come nor on the screen, but alarms (`alarmPort.ts`). */
  removeAll(): Promise<void>
  /** Asks about each notification that arrives while the app is in front. */
  onArrival(isWanted: (notification: ArrivingNotification) => Promise<boolean>): void
  /** Also tells of the tap that started the app. Gives the way to stop listening. */
  onTap(tapped: (id: string, data: NotificationData) => void): () => void
}
