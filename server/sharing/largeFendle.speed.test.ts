import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import { shared_note_access, shared_note_copies } from '@fendles/core/schema/sharingTables'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { expect, test } from 'vitest'
import { startTestServer } from '../testServer'
import { openSharers } from './testSharers'

const NOTES = 5000

test('a fendle of 5,000 notes comes and goes without holding anybody up', async () => {
  const server = await startTestServer()
  const { nora, elias } = await openSharers(server)
  const id = await nora.fendle('Trips')
  const now = isoNow()
  const times = { created_at: now, updated_at: now }
  const noteIds = Array.from({ length: NOTES }, () => newId())
  nora.rows.saveAll(
    notes,
    noteIds.map((noteId) => ({
      id: noteId,
      user_id: nora.userId,
      content: 'A few words. '.repeat(30),
      source: 'text',
      client_updated_at: now,
      ...times,
    })),
  )
  nora.rows.saveAll(
    noteFilings,
    noteIds.map((noteId) => ({
      id: pairId(noteId, id),
      item_id: noteId,
      category_id: id,
      ...times,
    })),
  )
  // What else the server does with so many new notes would be measured too.
  server.context.db.exec(
    'DELETE FROM related_changes; DELETE FROM note_term_changes; DELETE FROM note_word_changes',
  )
  const fendle = { kind: 'fendle', id } as const
  await nora.share(fendle, elias)
  const copies = () => elias.rows.idsWhere(shared_note_copies, 'true').length

  const arriving = await longestWait(async () => {
    await elias.answer()
    expect(elias.arriving()).toEqual({ Trips: NOTES })
    await expect.poll(copies, { timeout: 60_000, interval: 100 }).toBe(NOTES)
  })
  // As the processor works on a busy machine. On a quiet one, both take about half of that.
  expect(arriving).toBeLessThan(100)
  await expect.poll(elias.arriving).toEqual({})

  const leaving = await longestWait(async () => {
    await nora.end(fendle, elias)
    // At once, though what he held may go a little later.
    expect(elias.rows.idsWhere(shared_note_access, 'true')).toEqual([])
    await expect.poll(copies, { timeout: 60_000, interval: 100 }).toBe(0)
  })
  expect(leaving).toBeLessThan(170)
  await server.stop()
})
