import type { PlannedNotification } from '../../base/platform/notifications/notificationPort'
import { type Reminder, reminderIdIn } from './reminder'

/** iOS silently drops scheduled notifications beyond 64 per app. The other four are left for timers. */
const MAX_SCHEDULED = 60

type Situation = {
  reminders: readonly Reminder[]
  /** All scheduled notifications, including those of other features. */
  planned: readonly PlannedNotification[]
  now: number
}

export function reminderChanges({ reminders, planned, now }: Situation): {
  cancel: string[]
  plan: Reminder[]
} {
  const coming = reminders
    .filter(({ time }) => Date.parse(time.instant) > now)
    .sort((a, b) => Date.parse(a.time.instant) - Date.parse(b.time.instant))
    .slice(0, MAX_SCHEDULED)
  // Don't cancel a reminder that is due, because the system may deliver it slightly late.
  const due = reminders.filter(({ time }) => Date.parse(time.instant) <= now)
  const kept = new Set([...due, ...coming].map(({ notification }) => notification.id))
  const plannedById = new Map(planned.map((notification) => [notification.id, notification]))
  return {
    cancel: planned
      .filter(({ id, data }) => reminderIdIn(data) !== null && !kept.has(id))
      .map(({ id }) => id),
    plan: coming.filter(
      ({ notification }) => !isSame(notification, plannedById.get(notification.id)),
    ),
  }
}

function isSame(wanted: PlannedNotification, scheduled: PlannedNotification | undefined): boolean {
  return (
    scheduled !== undefined &&
    scheduled.title === wanted.title &&
    scheduled.body === wanted.body &&
    Object.entries(wanted.data).every(([name, value]) => scheduled.data[name] === value)
  )
}
