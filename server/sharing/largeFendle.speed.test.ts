import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import {
  ended_shares,
  shared_fendle_access,
  shared_note_access,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import type { StoppedSharing } from '@fendles/core/wire/sharing'
import { expect, onTestFinished, test } from 'vitest'
import { fendleOp } from '../operations/testAccount'
import { saveManyNotes } from '../operations/testManyNotes'
import { transaction } from '../storage/database'
import { startTestServer, type TestServer } from '../testServer'
import { noteRights } from './rights'
import { saveShare, sharesWhere } from './shares'
import { openSharer, openSharers, type Sharer } from './testSharers'

const NOTES = 5000
const ON_FENDLE_SQL = Sql`"category_id" = ? AND "deleted_at" IS NULL`

test('shares and unshares a fendle of 5,000 notes without blocking other requests', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { nora, elias } = await openSharers(server)
  const id = await nora.fendle('Trips')
  const noteIds = saveManyNotes(nora.rows, id, NOTES)
  forgetNewNotes(server)
  const fendle = { kind: 'fendle', id } as const
  await nora.share(fendle, elias)
  const copies = () => server.count(shared_note_copies)

  const arriving = await longestWait(async () => {
    await elias.answer()
    expect(elias.arriving()).toEqual({ Trips: NOTES })
    await expect.poll(copies, { interval: 100 }).toBe(NOTES)
  })
  // The longest wait is usually about a third of this.
  expect(arriving).toBeLessThan(100)
  await expect.poll(elias.arriving).toEqual({})

  const leaving = await longestWait(async () => {
    await nora.end(fendle, elias)
    // Access ends immediately, even though the copies are deleted a little later.
    expect(noteRights(server.context.db, elias.userId, noteIds[0] as NoteId)).toBeNull()
    await expect.poll(copies, { interval: 100 }).toBe(0)
  })
  expect(leaving).toBeLessThan(100)
})

test('takes 5,000 notes of a member off a fendle and puts them back without blocking other requests', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { nora, elias } = await openSharers(server)
  const id = await nora.fendle('Trips')
  const fendle = { kind: 'fendle', id } as const
  await nora.share(fendle, elias)
  await elias.answer()
  saveManyNotes(elias.rows, id, NOTES)
  forgetNewNotes(server)
  const onFendle = () => server.count(noteFilings, ON_FENDLE_SQL, id)
  const settled = (count: number) =>
    expect
      .poll(() => [onFendle(), server.count(shared_note_access)], { interval: 100 })
      .toEqual([count, count])
  await settled(NOTES)

  let stopped: StoppedSharing | undefined
  const leaving = await longestWait(async () => {
    stopped = await nora.stop(fendle)
    await settled(0)
  })
  // The longest wait is usually about half of this.
  expect(leaving).toBeLessThan(100)

  const returning = await longestWait(async () => {
    const { removed = [], endingId } = stopped ?? {}
    const { body } = await nora.restore(fendle, removed, endingId)
    expect(body.notes).toMatchObject({ restored: NOTES })
    await settled(NOTES)
  })
  expect(returning).toBeLessThan(100)

  const deleting = await longestWait(async () => {
    await elias.post(paths.me.person, {}, 'DELETE')
    await settled(0)
  })
  expect(deleting).toBeLessThan(100)
})

test('stops sharing a fendle with 100 members, restores the sharing and deletes the fendle without blocking other requests', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { db } = server.context
  const nora = await openSharer(server, 'nora')
  const id = await nora.fendle('Choir')
  const fendle = { kind: 'fendle', id } as const
  const members = []
  for (let index = 0; index < 100; index++) members.push(await openSharer(server, 'member'))
  const [first, ...others] = members as [Sharer, ...Sharer[]]
  await nora.share(fendle, first)
  await first.answer()
  const [share] = sharesWhere(db, Sql`TRUE`)
  if (!share) throw new Error('Nothing is shared.')
  transaction(db, () => {
    for (const { userId: member, email } of others) {
      saveShare(db, { ...share, id: newId(), member, invited_email: email })
    }
  })
  saveManyNotes(nora.rows, id, 5)
  // The last ten members each have a note on the fendle, because `note_count` must be right even
  // for members whom the server processes last.
  for (const member of members.slice(-10)) saveManyNotes(member.rows, id, 1)
  const settled = (count: number) =>
    expect
      .poll(() => [shared_fendle_access, shared_note_copies].map((table) => server.count(table)))
      .toEqual([count, count * 15])
  await settled(100)

  let stopped: StoppedSharing | undefined
  const leaving = await longestWait(async () => {
    stopped = await nora.stop(fendle)
    await settled(0)
  })
  expect(server.count(ended_shares, Sql`"note_count" = 1`)).toBe(10)

  const { removed = [], endingId } = stopped ?? {}
  const returning = await longestWait(async () => {
    await nora.restore(fendle, removed, endingId)
    await settled(100)
  })
  const deleting = await longestWait(async () => {
    await nora.push(fendleOp(id, {}, { op: 'delete' }))
    await settled(0)
  })
  expect(Math.max(leaving, returning, deleting)).toBeLessThan(100)
})

/** Prevents other work on the new notes, which would also be measured. */
function forgetNewNotes({ context }: TestServer): void {
  context.db.exec(
    Sql`DELETE FROM related_changes; DELETE FROM note_term_changes; DELETE FROM note_word_changes`,
  )
}
