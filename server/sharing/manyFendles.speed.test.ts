import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { shared_fendle_access, shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { at } from '@fendles/core/values/at'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { fendleOp } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'
import { openSharer, type Sharer } from './testSharers'

const ROOMS = 1000
const MEMBERS = 20

let server: TestServer
let nora: Sharer
let members: Sharer[]
const [house, ...rooms] = Array.from({ length: ROOMS + 1 }, () => newId())
const shared = { kind: 'fendle', id: house ?? newId() } as const

beforeEach(async () => {
  server = await startTestServer()
  nora = await openSharer(server, 'nora')
  const now = new Date().toISOString()
  const times = { created_at: now, updated_at: now, client_updated_at: now }
  nora.rows.saveAll(fendles, [
    { ...times, id: shared.id, user_id: nora.userId, name: 'House', parent_id: null },
    ...rooms.map((id, index) => {
      const name = `Room ${index}`
      return { ...times, id, user_id: nora.userId, name, parent_id: shared.id }
    }),
  ])
  members = []
  for (let index = 0; index < MEMBERS; index++) {
    members.push(await openSharer(server, `member${index}`))
  }
})
afterEach(() => server.stop())

function waitForCopies(fendlesPerMember: number) {
  const all = MEMBERS * fendlesPerMember
  return expect
    .poll(() => [shared_fendle_copies, shared_fendle_access].map((table) => server.count(table)), {
      timeout: 120_000,
      interval: 500,
    })
    .toEqual([all, all])
}

test('shares, changes and unshares 1,000 fendles with 20 members without blocking other requests', async () => {
  const waitWhileSharing = await longestWait(async () => {
    for (const member of members) {
      await nora.share(shared, member)
      await member.answer()
    }
    await waitForCopies(ROOMS + 1)
  })
  expect(waitWhileSharing).toBeLessThan(100)

  const kitchen = at(rooms, 0)
  for (const change of [
    fendleOp(kitchen, { name: 'Kitchen' }),
    fendleOp(shared.id, { name: 'Home' }),
    fendleOp(newId(), { name: 'Attic', parentId: shared.id }),
    fendleOp(newId(), { name: 'Work' }),
    fendleOp(kitchen, {}, { op: 'delete' }),
  ]) {
    expect(await longestWait(() => nora.push(change))).toBeLessThan(100)
  }
  await waitForCopies(ROOMS + 1)

  const waitWhileUnsharing = await longestWait(async () => {
    const { removed, endingId } = await nora.stop(shared)
    await waitForCopies(0)
    await nora.restore(shared, removed, endingId)
    await waitForCopies(ROOMS + 1)
  })
  expect(waitWhileUnsharing).toBeLessThan(100)

  const waitWhileDeleting = await longestWait(async () => {
    await nora.post(paths.me.person, {}, 'DELETE')
    await waitForCopies(0)
  })
  expect(waitWhileDeleting).toBeLessThan(100)
})
