import { idFrom } from '@fendles/core/ids/recordId'
import type { DeviceToken } from '@fendles/core/wire/deviceTokens'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDeviceToken } from './createDeviceToken'

const DAY_MS = 24 * 3600_000

let stored: string | null
let onServer: DeviceToken[]
let isOnline: boolean
let requests: string[]
let answer: Promise<void>
let token: ReturnType<typeof createDeviceToken>

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-01T10:00:00Z') })
  stored = null
  onServer = []
  isOnline = true
  requests = []
  answer = Promise.resolve()
  token = openApp()
})
afterEach(() => {
  vi.useRealTimers()
})

function openApp(server = 'https://a.test') {
  async function ask(what: string): Promise<void> {
    requests.push(what)
    if (!isOnline) throw new Error('No network.')
  }
  return createDeviceToken({
    server,
    store: {
      read: async () => stored,
      write: async (text) => {
        stored = text
      },
      remove: async () => {
        stored = null
      },
    },
    api: {
      async makeDeviceToken() {
        await ask('make')
        await answer
        const deviceToken = {
          id: `t${onServer.length + 1}`,
          label: null,
          platform: 'ios',
          createdAt: at(0),
          lastUsedAt: null,
          revokedAt: null,
          expiresAt: at(90 * DAY_MS),
        }
        onServer.push(deviceToken)
        return { token: `secret of ${deviceToken.id}`, deviceToken }
      },
      async deviceTokens() {
        await ask('list')
        return { deviceTokens: onServer }
      },
      async revokeDeviceToken(id) {
        await ask(`${sheet()}, revoke ${id}`)
      },
    },
    report: () => {},
  })
}

const at = (later: number) => new Date(Date.now() + later).toISOString()

function sheet(): string {
  if (stored === null) return 'signed out'
  const account = JSON.parse(stored)
  return `${account.person} at ${account.server} with ${account.token?.secret ?? 'no token'}`
}

test.each([
  ['an hour later', DAY_MS / 24, {}, [], 't1'],
  ['a day later', DAY_MS, {}, ['list'], 't1'],
  ['after the clock was set back', -DAY_MS, {}, ['list'], 't1'],
  [
    'after the server revoked the token',
    DAY_MS,
    { revokedAt: '2026-03-01T11:00:00Z' },
    ['list', 'make'],
    't2',
  ],
  ['after the server lost the token', DAY_MS, { id: 'other' }, ['list', 'make'], 't2'],
  ['a week before the token expires', 83 * DAY_MS, {}, ['make'], 't2'],
])(
  'the share sheet has a valid token when the app opens %s',
  async (_case, later, change, expected, inUse) => {
    await token.keepFor(idFrom('ana'))
    vi.setSystemTime(Date.now() + later)
    Object.assign(onServer[0] ?? {}, change)
    requests = []
    token = openApp()
    await Promise.all([token.keepFor(idFrom('ana')), token.keepFor(idFrom('ana'))])
    expect(requests).toEqual(expected)
    expect(sheet()).toBe(`ana at https://a.test with secret of ${inUse}`)
  },
)

test('the share sheet knows who is signed in, even while offline', async () => {
  await token.keepFor(idFrom('ana'))
  isOnline = false
  await token.keepFor(idFrom('ben'))
  expect(sheet()).toBe('ben at https://a.test with no token')
  await token.end()
  expect(sheet()).toBe('signed out')
  isOnline = true
  await token.keepFor(idFrom('ben'))
  expect(sheet()).toBe('ben at https://a.test with secret of t2')
  await openApp('https://b.test').keepFor(idFrom('ben'))
  expect(sheet()).toBe('ben at https://b.test with secret of t3')
})

test('signing out clears the share sheet before revoking its token, and ignores a token that arrives later', async () => {
  await token.keepFor(idFrom('ana'))
  await token.end()
  expect(requests).toEqual(['make', 'signed out, revoke t1'])

  const late = Promise.withResolvers<void>()
  answer = late.promise
  const keeping = token.keepFor(idFrom('ana'))
  await expect.poll(() => requests).toHaveLength(3)
  expect(sheet()).toBe('ana at https://a.test with no token')
  await token.end()
  late.resolve()
  await keeping
  expect(sheet()).toBe('signed out')
})
