import { beforeEach, expect, test } from 'vitest'
import { createActivationSignal } from './activationSignal'
import { type ClientTokenStore, createClientTokenStore, type StoreEvent } from './clientTokenStore'
import { guardStoredCredential } from './guardStoredCredential'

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

test('doesn’t count as blocked while the app is in the background', async () => {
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
  ['is stored after unlocking', null, null, 'mine'],
  ['replaces the older token after unlocking', 'before', null, 'mine'],
  ['doesn’t replace a token that was stored in the meantime', 'before', 'theirs', 'theirs'],
])('a token saved while the phone is locked %s', async (_what, before, meanwhile, result) => {
  if (before) stored.set('token', before)
  await store.getToken('token')
  lock()
  await store.saveToken('token', 'mine')
  expect(await store.getToken('token')).toBe('mine')
  unlock()
  if (meanwhile) stored.set('token', meanwhile)
  expect(await store.getToken('token')).toBe(result)
  expect(stored.get('token')).toBe(result)
})

test('never replaces a stored sign-in that it couldn’t read', async () => {
  stored.set('token', 'theirs')
  lock()
  await store.saveToken('token', 'mine')
  unlock()
  expect(await store.getToken('token')).toBe('theirs')
  expect(events).toEqual(['not-saved', 'unsaved-token-dropped'])
})

test('signing out also forgets a sign-in that was only in memory', async () => {
  lock()
  await store.saveToken('token', 'mine')
  await store.clearToken('token')
  unlock()
  expect(await store.getToken('token')).toBeNull()
})

test.each([
  ['keeps the stored sign-in if no server is known', null, 'first-run', 'token'],
  ['keeps the stored sign-in if the server is the same', 'https://a.test', 'unchanged', 'token'],
  ['removes the stored sign-in if it belongs to another server', 'https://b.test', 'cleared', null],
])('%s', async (_case, before, outcome, left) => {
  let server = before
  let credential: string | null = 'token'
  const result = await guardStoredCredential('https://a.test', {
    getStoredServer: async () => server,
    setStoredServer: async (next) => {
      server = next
    },
    clearCredential: async () => {
      credential = null
    },
  })
  expect([result, credential, server]).toEqual([outcome, left, 'https://a.test'])
})
