import { idFrom } from '@fendles/core/ids/recordId'
import type { Share, ShareListing } from '@fendles/core/wire/sharing'
import { expect, test } from 'vitest'
import { ApiError } from '../../base/api/ApiError'
import { sharingFailureOf } from '../../base/api/sharingApi'
import { createShareWindow } from './createShareWindow'

const target = { kind: 'note', id: idFrom('note') } as const
const elias: Share = {
  id: 'share',
  revision: 1,
  state: 'active',
  role: 'editor',
  invitedEmail: 'elias@example.test',
  acceptedUserId: idFrom('elias'),
  person: { name: 'Elias Berg', pictureUrl: null },
}

const offline = new ApiError('No answer', 'network', null)
const unknown = new ApiError('Not found', 'http', 404, { error: 'not_found' })
const outdated = new ApiError('Changed', 'http', 409, { error: 'share_changed' })

/** A fake server with one share. Changes fail while `failing` is set. */
function openWindow() {
  const server = { shares: [elias], failing: null as Error | null, changes: 0, unsent: 0 }
  const answer = async <Answer>(make: () => Answer): Promise<Answer> => {
    if (server.failing) throw server.failing
    server.changes += 1
    return make()
  }
  const listing = (): ShareListing => ({
    access: {
      ownerId: idFrom('nora'),
      role: 'owner',
      accessRevision: 1,
      grantIds: [],
      capabilities: {
        editText: true,
        manageMembers: true,
        invite: true,
        leave: false,
        readSource: true,
      },
    },
    shares: server.shares,
    contents: null,
  })
  let readShares = async () => listing()
  const store = createShareWindow(target, {
    shares: () => readShares(),
    invite: () => answer(() => null),
    setRole: (_target, share, role) => answer(() => (server.shares = [{ ...share, role }])),
    remove: (_target, share) =>
      answer(() => {
        server.shares = []
        return { ...share, state: 'removed' }
      }),
    stop: () => answer(() => ({ removed: server.shares })),
    sendChanges: async () => ({ sendable: server.unsent }),
    failureOf: sharingFailureOf,
    onChanged() {},
  })
  const rows = () => {
    const { list } = store.get()
    return list.status === 'ready' ? list.rows.map(({ name, role }) => `${name}: ${role}`) : list
  }
  const setReadShares = (next: typeof readShares) => {
    readShares = next
  }
  return { server, store, rows, setReadShares, listing }
}

test('shows the server’s list after each change, whether it was accepted or refused', async () => {
  const { server, store, rows } = openWindow()
  await store.load()
  expect(rows()).toEqual(['Elias Berg: editor'])
  const row = firstRow(store)

  await store.setRole(row, 'editor')
  expect(server.changes).toBe(0)
  await store.setRole(row, 'reader')
  expect(rows()).toEqual(['Elias Berg: reader'])

  server.failing = outdated
  server.shares = [{ ...elias, role: 'editor', revision: 7 }]
  expect(await store.remove(row)).toBeNull()
  expect(rows()).toEqual(['Elias Berg: editor'])
  expect(store.get()).toMatchObject({ isBusy: false, problem: expect.stringMatching(/Somebody/) })
})

test.each([
  ['an invalid address', 'elias', null, 'Enter a valid email address.'],
  ['a missing connection', ' Elias@Example.test ', offline, 'Sharing changes need a connection.'],
])(
  'explains that an invitation wasn’t sent because of %s',
  async (_case, email, failing, problem) => {
    const { server, store, rows } = openWindow()
    await store.load()
    server.failing = failing
    expect(await store.invite(email, 'editor')).toBe(false)
    expect(store.get().problem).toBe(problem)
    expect(rows()).toEqual(['Elias Berg: editor'])
    expect(server.changes).toBe(0)
    await store.retry()
    expect(store.get().problem).toBeNull()
  },
)

test.each([
  [1, 'This note hasn’t reached the server yet. Try again in a moment.'],
  [0, 'You no longer have access to this note, or it has been deleted.'],
])(
  'if the server doesn’t have the note and %i changes are unsent, says so',
  async (unsent, problem) => {
    const { server, store, setReadShares } = openWindow()
    server.unsent = unsent
    setReadShares(() => Promise.reject(unknown))
    await store.load()
    expect(store.get().list).toEqual({ status: 'failed', problem })
  },
)

test('ignores outdated responses, and a second change while one is being sent', async () => {
  const { server, store, rows, setReadShares, listing } = openWindow()
  const late = Promise.withResolvers<ShareListing>()
  const old = listing()
  setReadShares(() => late.promise)
  const first = store.load()
  await Promise.resolve()
  setReadShares(async () => listing())
  await store.load()
  const row = firstRow(store)
  const removal = store.remove(row)
  expect(await store.stop()).toBeNull()
  expect(await removal).toMatchObject({ state: 'removed' })
  late.resolve(old)
  await first
  expect(rows()).toEqual([])
  expect(server.changes).toBe(1)
})

function firstRow(store: ReturnType<typeof openWindow>['store']) {
  const { list } = store.get()
  if (list.status !== 'ready' || !list.rows[0]) throw new Error('No list')
  return list.rows[0]
}
