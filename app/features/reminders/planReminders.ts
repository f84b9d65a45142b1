import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { remindedTasksRead } from '@fendles/client/reads/tasks/remindedTasks'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { QueryObserver } from '@tanstack/react-query'
import { AppState } from 'react-native'
import { appLog } from '../../base/frame/appLog'
import { followRead } from '../../base/library/followRead'
import { queryClient } from '../../base/library/queryClient'
import { meQuery } from '../../base/person/personRecord'
import { clockNow } from '../../base/platform/clock/clock'
import { notifications } from '../../base/platform/notifications/notifications'
import { permissionQuery } from '../../parts/tasks/day/reminderPermission'
import { reminderOf } from './reminder'
import { reminderChanges } from './reminderChanges'

/** Each change to the reminders takes several calls to the system, so changes run one after another. */
const inTurn = createSerialQueue()

/**
 * Keeps the scheduled notifications in step with the tasks of the open library. On phones, they appear even if the app
 * isn't running.
 */
export function planReminders(client: LibraryClient): () => void {
  const tasks = followRead(client, remindedTasksRead())
  let stopReading: (() => void) | null = null
  let isOver = false

  async function plan(): Promise<void> {
    if ((await notifications.permission()) !== 'granted' || isOver) return
    // Start reading the tasks only now: it is slow if there are many, and pointless without permission.
    stopReading ??= tasks.subscribe(planSoon)
    if (!tasks.isRead()) return
    const planned = await notifications.planned()
    const settings = queryClient.getQueryData(meQuery.queryKey)
    if (isOver || !settings) return
    const zone = getDeviceTimezone()
    const reminders = tasks.rows().flatMap((task) => reminderOf(task, settings, zone) ?? [])
    const changes = reminderChanges({ reminders, planned, now: clockNow() })
    for (const id of changes.cancel) await notifications.cancel(id)
    for (const { notification, time } of changes.plan) await notifications.plan(notification, time)
  }
  const planSoon = () => void inTurn(plan).catch(report)

  const returning = AppState.addEventListener('change', (state) => {
    if (state === 'active') planSoon()
  })
  const stops = [
    () => stopReading?.(),
    new QueryObserver(queryClient, permissionQuery).subscribe(planSoon),
    new QueryObserver(queryClient, meQuery).subscribe(planSoon),
    () => returning.remove(),
  ]
  return () => {
    isOver = true
    for (const stop of stops) stop()
    removeReminders()
  }
}

/** Also removes notifications that are already shown, so that the next person who uses this phone doesn't see them. */
export function removeReminders(): void {
  void inTurn(notifications.removeAll).catch(report)
}

function report(error: unknown): void {
  appLog.error('reminders.plan', { cause: String(error) })
}
