import { rm } from 'node:fs/promises'
import { setTimeout } from 'node:timers/promises'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { accountFolder } from '../files/filePaths'
import { removeParts } from '../files/removeParts'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { tablesOfAccounts } from '../storage/accountGuards'
import { transaction, withoutWaitingForDisk } from '../storage/database'
import { removeRows } from '../storage/removeRows'
import { bucketsOf } from '../sync/buckets'

const CHECK_INTERVAL_MS = 500
/** How long deleting a large library may block the server's event loop before other work gets a turn. */
const SLICE_MS = 10

type Parts = Pick<
  ServerContext,
  'db' | 'filing' | 'jobs' | 'meaning' | 'people' | 'settings' | 'sharing'
>

/** Deletes the rows and files of deleted accounts in the background, including those left from before a restart. */
export function startErasing(context: Parts) {
  const stopping = new AbortController()
  const { signal } = stopping
  async function keepLooking(): Promise<void> {
    while (!signal.aborted) {
      for (const account of context.people.deleted()) {
        try {
          await erase(context, account, signal)
        } catch (error) {
          if (signal.aborted) return
          // The disk may be full, for example. The account stays on the list, so this is tried again.
          console.error(error)
        }
      }
      await setTimeout(CHECK_INTERVAL_MS, undefined, { signal }).catch(() => {})
    }
  }
  const ended = keepLooking()
  return {
    stop(): Promise<void> {
      stopping.abort()
      return ended
    },
  }
}

/** Runs at server start, so that unfinished work of deleted accounts isn't resumed. */
export function eraseRowsOfDeletedAccounts(context: Omit<Parts, 'jobs' | 'settings'>): void {
  for (const account of context.people.deleted()) {
    const rows = removeAllOf(context, account)
    while (!removeSome(context, rows)) {}
  }
}

async function erase(context: Parts, account: AccountId, stopped: AbortSignal): Promise<void> {
  const { db, jobs, people, settings } = context
  // A running job might otherwise still save a picture.
  await jobs.endAllOf(account)
  const rows = removeAllOf(context, account)
  do {
    await yieldToRequests()
    stopped.throwIfAborted()
  } while (!removeSome(context, rows))
  await rm(accountFolder(settings.dataFolder, account), { recursive: true, force: true })
  await removeParts(settings.dataFolder, account)
  people.forgetDeleted(account)
  // Also removes the deleted rows from SQLite's write-ahead log.
  db.exec(Sql`PRAGMA wal_checkpoint(TRUNCATE)`)
}

/** Returns whether all rows are gone. */
function removeSome({ db }: Pick<Parts, 'db'>, rows: Generator<void>): boolean {
  const end = performance.now() + SLICE_MS
  return withoutWaitingForDisk(db, () =>
    transaction(db, () => {
      while (performance.now() < end) if (rows.next().done) return true
      return false
    }),
  )
}

function* removeAllOf(
  { db, filing, meaning, sharing }: Pick<Parts, 'db' | 'filing' | 'meaning' | 'sharing'>,
  account: AccountId,
): Generator<void> {
  yield* sharing.removeCopiesOfDeleted(account)
  yield* filing.forget(account)
  for (const table of tablesOfAccounts(db)) {
    yield* removeRows(db, { table, column: 'account' }, account)
  }
  for (const bucket of bucketsOf(account)) {
    yield* removeRows(db, { table: 'sync_log', column: 'bucket' }, bucket)
  }
  yield* meaning.forgetDeletedWords()
}
