import { expect, test, vi } from 'vitest'
import { alarms } from './alarms'
import { notifications } from './notifications'

type Request = { identifier: string; content: { data: object }; trigger: { date: Date } }

const phone = vi.hoisted(() => ({ isAllowed: true, list: new Map<string, Request>() }))
vi.mock('react-native', () => ({ Platform: { OS: 'ios' } }))
vi.mock('./alarmSound', () => ({ ring: async () => {} }))
vi.mock('expo-notifications', () => ({
  AndroidAudioContentType: {},
  AndroidAudioUsage: {},
  AndroidImportance: {},
  SchedulableTriggerInputTypes: { DATE: 'date' },
  getPermissionsAsync: async () => ({ granted: phone.isAllowed }),
  setNotificationChannelAsync: async () => null,
  getAllScheduledNotificationsAsync: async () => [...phone.list.values()],
  scheduleNotificationAsync: async (request: Request) =>
    phone.list.set(request.identifier, request),
  cancelScheduledNotificationAsync: async (id: string) => phone.list.delete(id),
  dismissAllNotificationsAsync: async () => {},
}))

const at = Date.now() + 600_200
const alarm = { id: 'timer', at, title: 'Rice', body: 'Time’s up', data: {} }
const reminder = { id: 'reminder', title: 'Call Ana', body: 'Due today', data: {} }
const plannedIds = () => [...phone.list.keys()]

test('keeps alarms and reminders separate, although the phone has one list for both', async () => {
  const time = { instant: new Date(at).toISOString(), clock: null }
  await alarms.plan(alarm)
  await notifications.plan(reminder, time)
  expect(await alarms.planned()).toMatchObject([{ id: 'timer', at }])
  // Rounded up, because the system drops fractions of a second and rejects times in the past.
  expect(phone.list.get('timer')?.trigger.date.getTime()).toBe(Math.ceil(at / 1000) * 1000)

  await notifications.removeAll()
  expect(plannedIds()).toEqual(['timer'])
  await notifications.plan(reminder, time)
  await alarms.removeAll()
  expect(plannedIds()).toEqual(['reminder'])
})

test('plans alarms inside the app while notifications aren’t allowed, and as notifications once they are', async () => {
  phone.list.clear()
  phone.isAllowed = false
  await alarms.plan(alarm)
  expect([plannedIds(), await alarms.planned()]).toEqual([[], [alarm]])
  phone.isAllowed = true
  expect(await alarms.planned()).toEqual([])
  await alarms.plan(alarm)
  phone.isAllowed = false
  expect([plannedIds(), await alarms.planned()]).toEqual([['timer'], []])
})
