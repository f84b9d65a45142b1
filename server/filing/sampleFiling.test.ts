import { type FendleId, idFrom, newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { sessionClient } from '../people/sessionClient'
import { ensureSampleLibrary } from '../sample/sampleLibrary'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import { filingPaths } from './filingPaths'

test('files only a few notes of the sample library on the wrong fendle', async () => {
  const server = await startTestServer()
  const { userId } = await ensureSampleLibrary(server, new Date())
  const { ask } = sessionClient(server, server.context.sessions.start(userId))
  const rows = accountRows(server.context.db, userId)
  const fendlePaths = filingPaths(rows)
  /** Undefined for the Inbox. */
  const topLevelOf = (fendleId: FendleId) => fendlePaths.get(fendleId)?.[0]
  const fendleOf = (noteId: string) =>
    rows.where(noteFilings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)[0]?.category_id ??
    idFrom('')
  const clientUpdatedAt = new Date().toISOString()

  async function push(entityId: string, payload: object, op = 'upsert') {
    const ops = [{ opId: newId(), entity: 'item', entityId, op, payload, clientUpdatedAt }]
    await ask(paths.sync.push, { method: 'POST', body: { ops } })
  }

  const counts = { right: 0, sameBranch: 0, wrong: 0, inbox: 0 }
  for (const { id, title, content } of rows.where(notes, Sql`TRUE`)) {
    const copy = newId()
    const right = fendleOf(id)
    // Skips notes in the Inbox, because they have no right fendle.
    if (!topLevelOf(right)) continue
    await push(id, {}, 'delete')
    await push(copy, { title, content, source: 'text' })
    await expect.poll(() => rows.find(notes, copy)?.classification_status).not.toBe('pending')
    const chosen = fendleOf(copy)
    if (!topLevelOf(chosen)) counts.inbox++
    else if (chosen === right) counts.right++
    else if (topLevelOf(chosen) === topLevelOf(right)) counts.sameBranch++
    else counts.wrong++
    await push(copy, {}, 'delete')
    await push(id, {})
  }
  // When this was written, 23 notes were filed correctly, 5 in the right branch, 7 wrongly and 140 in the Inbox. The
  // limits are ratios, because the sample library grows.
  const all = counts.right + counts.sameBranch + counts.wrong + counts.inbox
  expect(counts.wrong / all).toBeLessThan(0.05)
  expect(counts.right / all).toBeGreaterThan(0.12)
  await server.stop()
})
