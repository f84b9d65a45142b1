import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { deleteTask } from '@fendles/client/writes/tasks/deleteTask'
import { completeTask } from '@fendles/client/writes/tasks/taskActions'
import { setTaskDays } from '@fendles/client/writes/tasks/taskDays'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type {
  NotificationPermission,
  PlannedNotification,
} from '../../base/platform/notifications/notificationPort'
import { notifications } from '../../base/platform/notifications/notifications'
import { requestReminderPermission } from '../../parts/tasks/day/reminderPermission'
import { planReminders } from './planReminders'

const system = vi.hoisted(() => ({
  permission: 'granted' as NotificationPermission,
  list: new Map<string, PlannedNotification>(),
}))
vi.mock('../../base/platform/notifications/notifications', () => ({
  notifications: {
    permission: vi.fn(async () => system.permission),
    askPermission: async () => {
      system.permission = 'granted'
      return system.permission
    },
    planned: async () => [...system.list.values()],
    plan: async (notification: PlannedNotification) =>
      void system.list.set(notification.id, notification),
    cancel: async (id: string) => void system.list.delete(id),
    removeAll: async () => system.list.clear(),
  },
}))
vi.mock('react-native', () => ({
  AppState: { addEventListener: () => ({ remove: () => {} }) },
}))
vi.mock('../../base/api/api', () => ({
  api: { getMe: async () => ({ remindTasks: true, remindMorningHour: 9 }) },
}))
vi.mock('../../base/platform/device-storage/deviceFiles', () => ({ deviceFiles: {} }))

const TOMORROW = shiftDay(dayKeyInZone(Date.now(), 'UTC'), 1)
const planned = () => [...system.list.values()].map(({ title, body }) => `${title}: ${body}`)

let client: LibraryClient
beforeAll(async () => {
  client = await openTestClient()
})
afterAll(() => client.close())

function add(name: string, dueTime: string) {
  const day = { dueOn: TOMORROW, dueTime, dueZone: null }
  return client.write(addTask, { name, day, zone: 'UTC', fendles: [] })
}

test('keeps the scheduled reminders in step with the tasks, and removes them when the library closes', async () => {
  const stop = planReminders(client)
  const call = await add('Call Ana', '17:00')
  const tea = await add('Buy tea', '18:00')
  await expect.poll(planned).toEqual(['Call Ana: Due today at 5pm', 'Buy tea: Due today at 6pm'])

  const later = { dueOn: TOMORROW, dueTime: '19:00', dueZone: null }
  await client.write(setTaskDays, [{ taskId: call.taskId, day: later }], 'UTC')
  await expect.poll(planned).toEqual(['Buy tea: Due today at 6pm', 'Call Ana: Due today at 7pm'])

  await client.write(completeTask, call.taskId)
  await expect.poll(planned).toEqual(['Buy tea: Due today at 6pm'])
  await client.write(deleteTask, tea.taskId)
  await expect.poll(planned).toEqual([])

  await add('See Ben', '20:00')
  await expect.poll(planned).toHaveLength(1)
  stop()
  await expect.poll(planned).toEqual([])
})

test('schedules no reminders until notifications are allowed', async () => {
  system.permission = 'open'
  const plan = vi.spyOn(notifications, 'plan')
  vi.mocked(notifications.permission).mockClear()
  const stop = planReminders(client)
  await add('Water the plants', '21:00')
  await expect.poll(() => vi.mocked(notifications.permission).mock.calls).not.toHaveLength(0)
  expect(plan).not.toHaveBeenCalled()

  await requestReminderPermission()
  await expect.poll(planned).toContain('Water the plants: Due today at 9pm')
  stop()
})
