import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { Jobs } from '../jobs/jobs'
import { keepLooking } from '../jobs/keepLooking'
import { accountExistsSql } from '../storage/accountGuards'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { note_documents } from '../storage/serverTables'
import type { WakeUps } from '../sync/wakeUps'
import { currentNote } from './changeNoteText'
import { followChecklists } from './followChecklists'
import { writeDownload } from './latestCopies'
import { tellWriters } from './noteWriters'

/** How long others wait at most while a whole library follows. */
const SLICE_MS = 10
/** In bytes. Longer documents are too much to download at every pause in typing. */
const MAX_SHORT_DOCUMENT = 20_000

/**
 * Lets the notes' rows, their tasks, what is read in them, who wrote them and the copies that devices
 * download follow the documents. What has to follow is noted in the database, so that nothing is forgotten
 * when the server stops.
 */
export function followDocuments(db: Database, wakeUps: WakeUps, jobs: Jobs) {
  // They wait until a note is quiet: each burst of typing would else reach every device many times.
  const followers = [
    { column: Sql`row_behind_since`, quietMs: 1000, write: writeRow },
    { column: Sql`tasks_behind_since`, quietMs: 2000, write: writeTasks },
    { column: Sql`reading_behind_since`, quietMs: 2000, write: read },
    { column: Sql`download_behind_since`, quietMs: 10_000, write: writeDownload },
    {
      // Without the document of a note that changed, a device that loses its network can't write in it.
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
      write: tellWriters,
    },
  ].map(
    ({ table = Sql`note_documents`, id = Sql`id`, column, condition = Sql`TRUE`, ...follower }) => {
      db.exec(Sql`CREATE INDEX IF NOT EXISTS ${table}_${column} ON ${table} (${column})
      WHERE ${column} IS NOT NULL`)
      // Those of the future count too: somebody put the clock back.
      const quiet = db.prepare(Sql`SELECT account, ${id} AS id FROM ${table}
      WHERE ${column} IS NOT NULL AND ${column} NOT BETWEEN ? AND ? AND ${condition}
        AND ${accountExistsSql(Sql`account`)}
      LIMIT 500`)
      return { ...follower, quiet }
    },
  )

  const startedAt = Date.now()

  /** Says whether there was nothing to do. */
  function followUp(): boolean {
    const now = isoNow()
    // What an earlier run of the server left has been quiet for long enough.
    const since = (ms: number) => isoNow(new Date(Math.max(Date.now() - ms, startedAt)))
    const behind = followers.flatMap(({ quiet, quietMs, write }) =>
      quiet.all(since(quietMs), now).map((row) => ({ place: row, write })),
    )
    if (behind.length === 0) return true
    const end = performance.now() + SLICE_MS
    const accounts = new Set<AccountId>()
    transaction(db, () => {
      for (const { place: row, write } of behind) {
        const { account, id } = row as { account: AccountId; id: NoteId }
        write(accountRows(db, account), id)
        accounts.add(account)
        if (performance.now() > end) break
      }
    })
    for (const account of accounts) wakeUps.wake(account)
    return false
  }

  function read(rows: AccountRows, id: string): void {
    jobs.add({ kind: 'read_note', account: rows.account, subject: id })
    rows.update(note_documents, id, { reading_behind_since: null })
  }

  return keepLooking(followUp)
}

function writeRow(rows: AccountRows, id: string): void {
  currentNote(rows, id, isoNow())
}

function writeTasks(rows: AccountRows, id: NoteId): void {
  const isDone = followChecklists(rows, id, { now: isoNow() })
  if (isDone) rows.update(note_documents, id, { tasks_behind_since: null })
}
