import { expect, test, vi } from 'vitest'
import { api } from '../../base/api/api'
import type { NotificationPermission } from '../../base/platform/notifications/notificationPort'
import { requestReminderPermission } from '../../parts/tasks/day/reminderPermission'
import { registerForPush } from './registerForPush'

const phone = vi.hoisted(() => ({
  permission: 'open' as NotificationPermission,
  token: Promise.resolve('ExponentPushToken[abc]'),
  keys: new Map<string, string>(),
}))
vi.mock('../../base/platform/notifications/notifications', () => ({
  notifications: {
    permission: async () => phone.permission,
    askPermission: async () => {
      phone.permission = 'granted'
      return phone.permission
    },
    pushToken: () => phone.token,
  },
}))
vi.mock('../../base/platform/device-storage/secureStore', () => ({
  secureStore: {
    readDeviceValue: async (key: string) => phone.keys.get(key) ?? null,
    writeDeviceValue: async (key: string, text: string) => void phone.keys.set(key, text),
  },
}))
vi.mock('react-native', () => ({ Platform: { OS: 'ios', isPad: true } }))
vi.mock('../../base/platform/device-storage/deviceFiles', () => ({ deviceFiles: {} }))
vi.mock('../../base/api/api', () => ({
  api: {
    getMe: () => Promise.reject(new Error('offline')),
    registerNotificationTarget: vi.fn(async () => {}),
  },
}))

const registered = vi.mocked(api.registerNotificationTarget).mock.calls

test('registers the device as soon as notifications are allowed, and only for the signed-in person', async () => {
  const stop = registerForPush()
  await new Promise((resolve) => setTimeout(resolve))
  expect(registered).toEqual([])
  await requestReminderPermission()
  await expect.poll(() => registered).toHaveLength(1)
  const [[target] = []] = registered
  expect(target).toMatchObject({ label: 'iPad', expoPushToken: 'ExponentPushToken[abc]' })
  stop()

  // The next time the app starts, permission has already been granted. But the person signs out before the token
  // arrives.
  const { promise, resolve } = Promise.withResolvers<string>()
  phone.token = promise
  registerForPush()()
  resolve('ExponentPushToken[abc]')
  phone.token = Promise.resolve('ExponentPushToken[def]')
  const stopLast = registerForPush()
  await expect.poll(() => registered).toHaveLength(2)
  expect(registered[1]?.[0]).toEqual({ ...target, expoPushToken: 'ExponentPushToken[def]' })
  stopLast()
})
