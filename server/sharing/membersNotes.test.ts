import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import type { StoppedSharing } from '@fendles/core/wire/sharing'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { noteOp } from '../operations/testAccount'
import { saveManyNotes } from '../operations/testManyNotes'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { openSharers, type Sharer } from './testSharers'

const NOTES = 1000

let server: TestServer
let nora: Sharer
let elias: Sharer
let mia: Sharer
let trips: FendleId
let mine: FendleId
let moved: NoteId
let deleted: NoteId
let stopped: StoppedSharing

/**
 * Nora stops sharing a fendle with a thousand of Elias's notes on it. While they are being moved away, Elias moves
 * one of the remaining notes and deletes another.
 */
beforeEach(async () => {
  server = await startTestServer()
  ;({ nora, elias, mia } = await openSharers(server))
  trips = await nora.fendle('Trips')
  mine = await elias.fendle('Mine')
  for (const person of [elias, mia]) {
    await nora.share(fendle(), person)
    await person.answer()
  }
  // Picks the oldest notes, which are moved away last.
  ;[moved, deleted] = saveManyNotes(elias.rows, trips, NOTES) as [NoteId, NoteId]
  await expect.poll(() => nora.mayRead().length).toBe(NOTES)

  stopped = await nora.stop(fendle())
  await expect.poll(() => places().inbox, { interval: 1 }).toBeGreaterThan(0)
  const filing = { entity: 'item_category', entityId: moved }
  await elias.push(
    { ...filing, payload: { categoryId: mine } },
    { ...filing, payload: { categoryId: trips }, op: 'delete' },
    noteOp(deleted, {}, { op: 'delete' }),
  )
  expect(places()).toMatchObject({ mine: 1, trips: expect.toSatisfy((count) => count > 0) })
})
afterEach(() => server.stop())

const fendle = () => ({ kind: 'fendle', id: trips }) as const

function places() {
  const rows = accountRows(server.context.db, elias.userId)
  const isOn = Sql`"category_id" = ? AND "deleted_at" IS NULL AND "item_id" <> ?`
  const countOn = (id: string) => rows.idsWhere(noteFilings, isOn, id, deleted).length
  return { trips: countOn(trips), inbox: countOn(elias.inboxId), mine: countOn(mine) }
}

const ALL_LEFT = { trips: 0, inbox: NOTES - 2, mine: 1 }
const ALL_BACK = { trips: NOTES - 2, inbox: 0, mine: 1 }

/** Restores the sharing. Returns what the owner is told about the members' notes. */
async function undo() {
  const { removed, endingId } = stopped
  return (await nora.restore(fendle(), removed, endingId)).body.notes
}

test.each([
  ['the server restarts', () => server.restart()],
  ['the owner deletes their account', () => nora.post(paths.me.person, {}, 'DELETE')],
])(
  'moves a thousand notes of a member off a fendle that is no longer shared, even if %s in the meantime',
  async (_case, meanwhile) => {
    await meanwhile()
    await expect.poll(places).toEqual(ALL_LEFT)
  },
)

test('restoring the sharing moves no notes back if their writer has been invited again in the meantime', async () => {
  await nora.share(fendle(), elias)
  await elias.answer()
  await expect.poll(places).toEqual(ALL_LEFT)
  expect(await undo()).toMatchObject({ restored: 0 })
  expect(places()).toEqual(ALL_LEFT)
})

test('if the owner stops and restores sharing while notes are being moved, the last decision counts', async () => {
  const none = { kept: 0, writerNotBack: 0, fendleGone: 0 }
  expect(await undo()).toEqual({ ...none, restored: NOTES - 2, deleted: 1 })
  await expect.poll(places).toEqual(ALL_BACK)

  stopped = await nora.stop(fendle())
  await expect.poll(places).toEqual(ALL_LEFT)
  // The deleted note was already gone when the sharing stopped.
  expect(await undo()).toMatchObject({ deleted: 0 })
  expect(mia.arriving()).toEqual({ Trips: NOTES - 2 })
  await expect.poll(() => places().trips, { interval: 1 }).toBeGreaterThan(0)
  stopped = await nora.stop(fendle())
  expect(places().inbox).toBeGreaterThan(0)
  await expect.poll(places).toEqual(ALL_LEFT)

  expect(await undo()).toMatchObject({ restored: NOTES - 2 })
  await expect.poll(places).toEqual(ALL_BACK)
  await expect.poll(() => mia.mayRead().length).toBe(NOTES - 2)
})
