import type { NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { shared_note_access, shared_note_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import type { StoppedSharing } from '@fendles/core/wire/sharing'
import { expect, onTestFinished, test } from 'vitest'
import { saveManyNotes } from '../operations/testManyNotes'
import { startTestServer, type TestServer } from '../testServer'
import { noteRights } from './rights'
import { openSharers } from './testSharers'

const NOTES = 5000
const ON_FENDLE_SQL = Sql`"category_id" = ? AND "deleted_at" IS NULL`

test('a fendle of 5,000 notes comes and goes without holding anybody up', async () => {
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
  // Both take about a third of that.
  expect(arriving).toBeLessThan(100)
  await expect.poll(elias.arriving).toEqual({})

  const leaving = await longestWait(async () => {
    await nora.end(fendle, elias)
    // At once, though the rows of what he held go a little later.
    expect(noteRights(server.context.db, elias.userId, noteIds[0] as NoteId)).toBeNull()
    await expect.poll(copies, { interval: 100 }).toBe(0)
  })
  expect(leaving).toBeLessThan(100)
})

test('5,000 notes of a member leave a fendle and return without holding anybody up', async () => {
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
  // All three take about half of that.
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

/** What else the server does with so many new notes would be measured too. */
function forgetNewNotes({ context }: TestServer): void {
  context.db.exec(
    Sql`DELETE FROM related_changes; DELETE FROM note_term_changes; DELETE FROM note_word_changes`,
  )
}
