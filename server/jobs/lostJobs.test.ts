/*
 * Starts a server with a note's source, a file, a recording and an agent run that all look
 * unfinished, then restarts it with a jobs table that fits a second crash. The first three depend
 * on jobs that the restart gives up, and the run has no job at all. All four rows must end up as
 * failed, so that nothing stays in progress forever.
 */
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { note_sources, recordings } from '@fendles/core/schema/noteTables'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { expect, test, vi } from 'vitest'
import { startRun } from '../librarian/runs/agentRuns'
import { noteOp, openTestAccount } from '../operations/testAccount'
import { writeReading } from '../sources/sourceRows'
import { accountRows } from '../storage/accountRows'
import { agent_runs, file_words } from '../storage/serverTables'
import { startTestServer } from '../testServer'

test('a restart marks work as failed if its job is missing, or if the server has crashed twice during it', async () => {
  // Giving up a job logs an error, so the three lost jobs would otherwise clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = await startTestServer()
  const anna = await openTestAccount(server)
  const [noteId, fileId, recordingId] = [newId(), newId(), newId()]
  const now = isoNow()
  await anna.push(noteOp(noteId, { content: 'Bread', source: 'text' }))
  writeReading({ rows: anna.rows, now }, noteId, 'https://bread.example/')
  server.context.files.announce(anna.userId, {
    id: fileId,
    noteId,
    belongsTo: 'attachment',
    announced: null,
    mime: 'application/pdf',
    createdAt: now,
  })
  anna.rows.insert(recordings, {
    id: recordingId,
    item_id: noteId,
    recorded_at: now,
    transcript_status: 'transcribing',
    created_at: now,
    updated_at: now,
  })
  // This run was interrupted without leaving a job behind.
  const pass = { kind: RUN_KINDS.pass, trigger: 'night', summary: {} }
  const runId = startRun(anna.rows, pass)

  await server.restart(() => {
    // These jobs look as if the server had just crashed during them for the second time.
    const db = new DatabaseSync(join(server.folder, 'server.db'))
    // The state decides the outcome. At the next start, `createJobs` turns 'trial' into 'lost' and
    // raises `ends` from 1 to 2, while a 'running' job would go back to 'waiting' and be tried
    // again.
    const insert = db.prepare(`INSERT INTO jobs (kind, account, subject, due, tries, state, ends)
      VALUES (?, ?, ?, 0, 0, 'trial', 1)`)
    insert.run('read_note', anna.userId, noteId)
    insert.run('read_file', anna.userId, fileId)
    insert.run('transcribe', anna.userId, recordingId)
    db.close()
  })
  // Checked without polling, because the lost jobs must already be handled when the restart is
  // complete.
  const rows = accountRows(server.context.db, anna.userId)
  expect(rows.find(note_sources, noteId)?.read_status).toBe('failed')
  expect(rows.find(file_words, fileId)?.status).toBe('failed')
  expect(rows.find(recordings, recordingId)?.transcript_status).toBe('failed')
  expect(rows.find(agent_runs, runId)?.status).toBe('failed')
  await server.stop()
})
