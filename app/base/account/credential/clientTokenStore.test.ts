import { beforeEach, expect, test } from 'vitest'
import { createActivationSignal } from './activationSignal'
import { type ClientTokenStore, createClientTokenStore, type StoreEvent } from './clientTokenStore'
import { guardStoredCredential } from './guardStoredCredential'

/** A simulated phone whose key store can be locked for reading and writing. */
let stored: Map<string, string>
let refuses: { read: boolean; write: boolean }
let changeState: (state: string) => void
let events: StoreEvent['kind'][]
let store: ClientTokenStore

beforeEach(() => {
  stored = new Map()
  refuses = { read: false, write: false }
  events = []
  const allow = (kind: 'read' | 'write') => {
    if (refuses[kind]) throw new Error('locked')
  }
  store = createClientTokenStore({
    keychain: {
      async read(key) {
        allow('read')
        return stored.get(key) ?? null
      },
      async write(key, text) {
        allow('write')
        stored.set(key, text)
      },
      async remove(key) {
        allow('write')
        stored.delete(key)
      },
    },
    activation: createActivationSignal({
      currentState: () => 'active',
      subscribe: (listener) => {
        changeState = listener
      },
    }),
    report: ({ kind }) => void events.push(kind),
  })
})

const lock = () => Object.assign(refuses, { read: true, write: true })
const unlock = () => Object.assign(refuses, { read: false, write: false })

test('waits while the phone is locked, and reads again when the app returns to the foreground', async () => {
  stored.set('token', 'a')
  lock()
  const reading = store.getToken('token')
  await expect.poll(() => store.isBlocked()).toBe(true)
  store.retryNow()
  await expect.poll(() => store.isBlocked()).toBe(true)
  unlock()
  changeState('active') // Already active, so this isn't a return to the foreground.
  changeState('background')
  changeState('active')
  expect(await reading).toBe('a')
  expect(store.isBlocked()).toBe(false)
  expect(events).toEqual(['read-failed'])
})

test('isn’t blocked by a locked phone while in the background', async () => {
  changeState('background')
  lock()
  const reading = store.getToken('token')
  await expect.poll(() => events).toEqual(['read-failed'])
  expect(store.isBlocked()).toBe(false)
  unlock()
  changeState('active')
  expect(await reading).toBeNull()
})

test('remembers what was read before the phone was locked', async () => {
  stored.set('token', 'a')
  await store.getToken('token')
  await store.getToken('none')
  lock()
  expect(await store.getToken('token')).toBe('a')
  expect(await store.getToken('none')).toBeNull()
})

test.each([
  ['nothing was stored', null, 'mine', 'mine'],
  ['the store still has the value that was replaced', 'before', 'mine', 'mine'],
  ['another sign-in was stored in the meantime', 'before', 'theirs', 'theirs'],
])('holds a sign-in while the phone is locked: %s', async (_case, before, now, result) => {
  if (before) stored.set('token', before)
  await store.getToken('token')
  lock()
  await store.saveToken('token', 'mine')
  expect(await store.getToken('token')).toBe('mine')
  unlock()
  if (now === 'theirs') stored.set('token', now)
  expect(await store.getToken('token')).toBe(result)
  expect(stored.get('token')).toBe(result)
})

test('never replaces a stored sign-in that it couldn’t read', async () => {
  stored.set('token', 'theirs')
  lock()
  await store.saveToken('token', 'mine')
  unlock()
  expect(await store.getToken('token')).toBe('theirs')
  expect(events).toEqual(['save-held-back', 'held-token-dropped'])
})

test('forgets a sign-in kept in memory when signing out', async () => {
  lock()
  await store.saveToken('token', 'mine')
  await store.clearToken('token')
  unlock()
  expect(await store.getToken('token')).toBeNull()
})

test.each([
  [null, 'first-run', 'token'],
  ['https://a.test', 'unchanged', 'token'],
  ['https://b.test', 'cleared', null],
])(
  'a build for https://a.test, after one for %s, reports the stored sign-in as "%s"',
  async (before, outcome, left) => {
    let instance = before
    let credential: string | null = 'token'
    const result = await guardStoredCredential('https://a.test', {
      getStoredInstance: async () => instance,
      setStoredInstance: async (next) => {
        instance = next
      },
      clearCredential: async () => {
        credential = null
      },
    })
    expect([result, credential, instance]).toEqual([outcome, left, 'https://a.test'])
  },
)
