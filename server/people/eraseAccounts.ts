import { rm } from 'node:fs/promises'
import { setTimeout } from 'node:timers/promises'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { accountFolder } from '../files/filePaths'
import { giveWay } from '../jobs/giveWay'
import { tablesOfAccounts } from '../storage/accountGuards'
import { transaction, withoutWaitingForDisk } from '../storage/database'
import { removeRows } from '../storage/removeRows'
import { bucketsOf } from '../sync/buckets'

const LOOK_EVERY_MS = 500
/** How long others wait at most while a large library goes. */
const SLICE_MS = 10

type Parts = Pick<
  ServerContext,
  'db' | 'filing' | 'jobs' | 'meaning' | 'people' | 'settings' | 'sharing'
>

/** Takes away what deleted accounts leave, also those from before the server stopped. */
export function keepErasing(context: Parts) {
  const stopping = new AbortController()
  const { signal } = stopping
  async function keepLooking(): Promise<void> {
    while (!signal.aborted) {
      for (const account of context.people.deleted()) {
        try {
          await erase(context, account, signal)
        } catch (error) {
          if (signal.aborted) return
          // On a full disk, say. The account is still noted, so the next look tries again.
          console.error(error)
        }
      }
      await setTimeout(LOOK_EVERY_MS, undefined, { signal }).catch(() => {})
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

/**
 * All rows of deleted accounts, without a pause. For a start: whoever takes up what was left undone
 * must not find theirs.
 */
export function eraseRowsAtOnce(context: Omit<Parts, 'jobs' | 'settings'>): void {
  for (const account of context.people.deleted()) {
    const rows = removeAllOf(context, account)
    while (!removeSome(context, rows)) {}
  }
}

async function erase(context: Parts, account: AccountId, stopped: AbortSignal): Promise<void> {
  const { db, jobs, people, settings } = context
  // They may be in the middle of keeping a picture.
  await jobs.endAllOf(account)
  const rows = removeAllOf(context, account)
  do {
    await giveWay()
    stopped.throwIfAborted()
  } while (!removeSome(context, rows))
  await rm(accountFolder(settings.dataFolder, account), { recursive: true, force: true })
  people.forgetDeleted(account)
  // The rows as they were still stand in the journal beside the database.
  db.exec(Sql`PRAGMA wal_checkpoint(TRUNCATE)`)
}

/** Says whether that was all. */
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
  yield* sharing.takeBack(account)
  yield* filing.forget(account)
  for (const table of tablesOfAccounts(db)) {
    yield* removeRows(db, { table, column: 'account' }, account)
  }
  for (const bucket of bucketsOf(account)) {
    yield* removeRows(db, { table: 'sync_log', column: 'bucket' }, bucket)
  }
  yield* meaning.forgetDeletedWords()
}
