import { notes } from '@fendles/core/schema/notes'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import { saveManyNotes } from '../operations/testManyNotes'
import { openSharers } from '../sharing/testSharers'
import { startTestServer } from '../testServer'

test('deleting an account with 10,000 notes doesn’t block other requests', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { nora, elias } = await openSharers(server)
  const [own, shared] = [await nora.fendle('Diary'), await nora.fendle('Trips')]
  saveManyNotes(nora.rows, own, 5000)
  saveManyNotes(nora.rows, shared, 5000)
  await nora.share({ kind: 'fendle', id: shared }, elias)
  await elias.answer()
  const copies = () => server.count(shared_note_copies)
  await expect.poll(copies, { timeout: 120_000, interval: 500 }).toBe(5000)

  const waited = await longestWait(async () => {
    expect((await nora.ask(paths.me.person, { method: 'DELETE' })).status).toBe(200)
    expect((await nora.ask(paths.me.person)).status).toBe(401)
    await expect.poll(server.context.people.deleted, { timeout: 120_000 }).toEqual([])
  })
  expect([server.count(notes), copies()]).toEqual([0, 0])
  // Other requests usually wait 50 ms at most.
  expect(waited).toBeLessThan(100)
})
