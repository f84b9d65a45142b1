import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { Jobs } from '../jobs/jobs'
import { repeatInBackground } from '../jobs/repeatInBackground'
import { accountExistsSql } from '../storage/accountGuards'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { note_documents } from '../storage/serverTables'
import type { WakeUps } from '../sync/wakeUps'
import { refreshNote } from './changeNoteText'
import { writeDownload } from './latestCopies'
import { publishWriters } from './noteWriters'
import { updateChecklistTasks } from './updateChecklistTasks'

/** How long to run updates before letting requests through. */
const SLICE_MS = 10
/** In bytes. Devices download longer documents only after a longer pause in typing, to save data. */
const MAX_SHORT_DOCUMENT = 20_000

/**
 * Updates everything that depends on the text of notes after it has changed. The database records what is out of date,
 * so that nothing is forgotten when the server stops.
 */
export function updateFromDocuments(db: Database, wakeUps: WakeUps, jobs: Jobs) {
  // Each update waits until typing has paused for `quietMs`. Otherwise devices would download every burst of typing.
  const followers = [
    { column: Sql`row_behind_since`, quietMs: 1000, write: writeRow },
    { column: Sql`tasks_behind_since`, quietMs: 2000, write: writeTasks },
    { column: Sql`reading_behind_since`, quietMs: 2000, write: addReadingJob },
    { column: Sql`download_behind_since`, quietMs: 10_000, write: writeDownload },
    {
      // Short documents cost little data, so devices get the latest version sooner.
      column: Sql`download_behind_since`,
      condition: Sql`length(state) <= ${MAX_SHORT_DOCUMENT}`,
      quietMs: 1000,
      write: writeDownload,
    },
    {
      table: Sql`note_writers`,
      id: Sql`note_id`,
      column: Sql`untold_since`,
      quietMs: 1000,
      write: publishWriters,
    },
  ].map(
    ({ table = Sql`note_documents`, id = Sql`id`, column, condition = Sql`TRUE`, ...follower }) => {
      db.exec(Sql`CREATE INDEX IF NOT EXISTS ${table}_${column} ON ${table} (${column})
      WHERE ${column} IS NOT NULL`)
      // Times in the future count as quiet too, because the system time may have been set back.
      const quiet = db.prepare(Sql`SELECT account, ${id} AS id FROM ${table}
      WHERE ${column} IS NOT NULL AND ${column} NOT BETWEEN ? AND ? AND ${condition}
        AND ${accountExistsSql(Sql`account`)}
      LIMIT 500`)
      return { ...follower, quiet }
    },
  )

  const startedAt = Date.now()

  /** Returns whether there was nothing to do. */
  function updateSome(): boolean {
    const now = isoNow()
    // Updates left over from before a restart don't wait.
    const since = (ms: number) => isoNow(new Date(Math.max(Date.now() - ms, startedAt)))
    const waiting = followers.flatMap(({ quiet, quietMs, write }) =>
      quiet.all(since(quietMs), now).map((row) => ({ row, write })),
    )
    if (waiting.length === 0) return true
    const end = performance.now() + SLICE_MS
    const accounts = new Set<AccountId>()
    transaction(db, () => {
      for (const { row, write } of waiting) {
        const { account, id } = row as { account: AccountId; id: NoteId }
        write(accountRows(db, account), id)
        accounts.add(account)
        if (performance.now() > end) break
      }
    })
    for (const account of accounts) wakeUps.wake(account)
    return false
  }

  function addReadingJob(rows: AccountRows, id: string): void {
    jobs.add({ kind: 'read_note', account: rows.account, subject: id })
    rows.update(note_documents, id, { reading_behind_since: null })
  }

  return repeatInBackground(updateSome)
}

function writeRow(rows: AccountRows, id: string): void {
  refreshNote(rows, id, isoNow())
}

function writeTasks(rows: AccountRows, id: NoteId): void {
  const isDone = updateChecklistTasks(rows, id, { now: isoNow() })
  if (isDone) rows.update(note_documents, id, { tasks_behind_since: null })
}
