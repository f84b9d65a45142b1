import { openTestClient } from '@fendles/client/library/testClient'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { crashReports } from '../../base/reports/crashReports'
import { reportFailingNotes } from './reportFailingNotes'

test('reports a failing change to a note only once, even after a restart', async () => {
  const capture = vi.spyOn(crashReports, 'capture')
  const client = await openTestClient()
  const { db } = client
  const noteId = newId()
  const failOnce = (opId: string) =>
    db.execute(
      Sql`INSERT INTO upload_attempts (op_id, attempts) VALUES (?, 1)
      ON CONFLICT DO UPDATE SET attempts = attempts + 1`,
      [opId],
    )
  const queueNote = async () => {
    const { opId } = await client.write((ctx) =>
      ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload: {} }),
    )
    return opId
  }
  const first = await queueNote()
  const second = await queueNote()

  const stop = reportFailingNotes(client)
  await failOnce(first)
  await expect.poll(() => capture.mock.calls.length).toBe(1)
  expect(capture.mock.calls[0]?.[1]).toMatchObject({ noteId, change: 'item upsert', attempts: 1 })
  stop()

  const stopAfterRestart = reportFailingNotes(client)
  await failOnce(first)
  await failOnce(second)
  await expect.poll(() => capture.mock.calls.length).toBe(2)
  expect(capture.mock.calls[1]?.[1]).toMatchObject({ attempts: 1 })
  stopAfterRestart()
  await client.close()
})
