/*
 * Runs timeCapture against a test library and reads its progress from the names of the recorded
 * spans. Plain database writes play the part of sending and filing. The measurement reacts to them
 * asynchronously, so the test polls for a stage before it causes the next one.
 */
import { api } from '@fendles/app/base/api/api'
import { crashReports } from '@fendles/app/base/reports/crashReports'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { markAppLeft, timeCapture } from './captureTiming'

const span = vi.spyOn(crashReports, 'span')
/**
 * The rejection also proves that a failed report doesn't end the measurement, since 'filed' must
 * still follow it.
 */
const report = vi.spyOn(api, 'reportSaveTiming').mockRejectedValue(new Error('No network.'))

let client: LibraryClient
beforeEach(async () => {
  client = await openTestClient()
  // Clears only the recorded calls. The rejecting implementation stays.
  vi.clearAllMocks()
})
afterEach(() => client.close())

const measured = () => span.mock.calls.map(([name]) => name.replace('capture.', ''))
const change = (sql: Sql) => client.db.writeTransaction((tx) => tx.execute(sql))
const filed = (status: string, step: string) =>
  change(
    Sql`UPDATE items SET classification_status = ${quoteText(status)}, processing_step = ${quoteText(step)}`,
  )

test.each([
  ['classified', 'filed', false],
  ['needs_review', 'needs_review', true],
] as const)(
  'measures how long it takes to save, send and file a note that ends as “%s”',
  async (status, outcome, isLeft) => {
    const { id: noteId } = await client.write(makeNote, { content: 'Plums' })
    const timing = timeCapture(client, { noteId, startedAt: Date.now() })
    // No polling is needed, because this span is recorded before timeCapture first waits.
    expect(measured()).toEqual(['save'])
    await change(Sql`DELETE FROM ${MAIN_QUEUE_SQL} WHERE true`) // Without WHERE, SQLite doesn't report the change.
    await expect.poll(measured).toEqual(['save', 'ack'])
    // This is never earlier than `startedAt`, so the note no longer counts as measured in the
    // foreground.
    if (isLeft) markAppLeft()
    await filed(status, 'filed')
    await expect.poll(measured).toEqual(['save', 'ack', 'fendle'])
    expect(report).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ itemId: noteId, outcome, foreground: !isLeft }),
    )
    await filed(status, 'done')
    await timing
    expect(measured()).toEqual(['save', 'ack', 'fendle', 'filed'])
  },
)

test('stops measuring a note that takes too long', async () => {
  const { id: noteId } = await client.write(makeNote, { content: 'Plums' })
  // The deadline is ten minutes after the start, so it has already been reached here.
  await timeCapture(client, { noteId, startedAt: Date.now() - 10 * 60_000 })
  expect(measured()).toEqual(['save'])
})
