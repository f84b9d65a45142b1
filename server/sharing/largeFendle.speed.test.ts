import type { NoteId } from '@fendles/core/ids/recordId'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { expect, test } from 'vitest'
import { saveManyNotes } from '../operations/testManyNotes'
import { startTestServer } from '../testServer'
import { noteRights } from './rights'
import { openSharers } from './testSharers'

const NOTES = 5000

test('a fendle of 5,000 notes comes and goes without holding anybody up', async () => {
  const server = await startTestServer()
  const { nora, elias } = await openSharers(server)
  const id = await nora.fendle('Trips')
  const noteIds = saveManyNotes(nora.rows, id, NOTES)
  // What else the server does with so many new notes would be measured too.
  server.context.db.exec(
    Sql`DELETE FROM related_changes; DELETE FROM note_term_changes; DELETE FROM note_word_changes`,
  )
  const fendle = { kind: 'fendle', id } as const
  await nora.share(fendle, elias)
  const copies = () => elias.rows.idsWhere(shared_note_copies, Sql`true`).length

  const arriving = await longestWait(async () => {
    await elias.answer()
    expect(elias.arriving()).toEqual({ Trips: NOTES })
    await expect.poll(copies, { timeout: 60_000, interval: 100 }).toBe(NOTES)
  })
  // Both take about a third of that.
  expect(arriving).toBeLessThan(100)
  await expect.poll(elias.arriving).toEqual({})

  const leaving = await longestWait(async () => {
    await nora.end(fendle, elias)
    // At once, though the rows of what he held go a little later.
    expect(noteRights(server.context.db, elias.userId, noteIds[0] as NoteId)).toBeNull()
    await expect.poll(copies, { timeout: 60_000, interval: 100 }).toBe(0)
  })
  expect(leaving).toBeLessThan(100)
  await server.stop()
})
