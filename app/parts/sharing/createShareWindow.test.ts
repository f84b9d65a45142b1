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
const outdated = new ApiError('Changed', 'http', 409, { error: 'share_changed' })

/** A fake server with one share. Changes fail while `failing` is set. */
function openWindow() {
  const server = { shares: [elias], failing: null as Error | null, changes: 0 }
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
  const people = createShareWindow(target, {
    shares: () => readShares(),
    invite: () => answer(() => null),
    setRole: (_target, share, role) => answer(() => (server.shares = [{ ...share, role }])),
    remove: (_target, share) =>
      answer(() => {
        server.shares = []
        return { ...share, state: 'removed' }
      }),
    stop: () => answer(() => ({ removed: server.shares })),
    sendChanges: async () => {},
    failureOf: sharingFailureOf,
    onChanged() {},
  })
  const rows = () => {
    const { list } = people.get()
    return list.status === 'ready' ? list.rows.map(({ name, role }) => `${name}: ${role}`) : list
  }
  const read = (next: typeof readShares) => {
    readShares = next
  }
  return { server, people, rows, read, listing }
}

test('shows the server’s list after each change, whether it was accepted or refused', async () => {
  const { server, people, rows } = openWindow()
  await people.load()
  expect(rows()).toEqual(['Elias Berg: editor'])
  const row = firstRow(people)

  await people.setRole(row, 'editor')
  expect(server.changes).toBe(0)
  await people.setRole(row, 'reader')
  expect(rows()).toEqual(['Elias Berg: reader'])

  server.failing = outdated
  server.shares = [{ ...elias, role: 'editor', revision: 7 }]
  expect(await people.remove(row)).toBeNull()
  expect(rows()).toEqual(['Elias Berg: editor'])
  expect(people.get()).toMatchObject({ isBusy: false, problem: expect.stringMatching(/Somebody/) })
})

test.each([
  ['to an invalid address', 'elias', null, 'Enter a valid email address.'],
  ['without a network', ' Elias@Example.test ', offline, 'Sharing changes need a connection.'],
])('says why an invitation can’t be sent %s', async (_case, email, failing, problem) => {
  const { server, people, rows } = openWindow()
  await people.load()
  server.failing = failing
  expect(await people.invite(email, 'editor')).toBe(false)
  expect(people.get().problem).toBe(problem)
  expect(rows()).toEqual(['Elias Berg: editor'])
  expect(server.changes).toBe(0)
  await people.reconnected()
  expect(people.get().problem).toBeNull()
})

test('ignores outdated responses, and a second change while one is being sent', async () => {
  const { server, people, rows, read, listing } = openWindow()
  const late = Promise.withResolvers<ShareListing>()
  const old = listing()
  read(() => late.promise)
  const first = people.load()
  await Promise.resolve()
  read(async () => listing())
  await people.load()
  const row = firstRow(people)
  const removal = people.remove(row)
  expect(await people.stop()).toBeNull()
  expect(await removal).toMatchObject({ state: 'removed' })
  late.resolve(old)
  await first
  expect(rows()).toEqual([])
  expect(server.changes).toBe(1)
})

function firstRow(people: ReturnType<typeof openWindow>['people']) {
  const { list } = people.get()
  if (list.status !== 'ready' || !list.rows[0]) throw new Error('No list')
  return list.rows[0]
}
