import { rm } from 'node:fs/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { quoteIdent } from '@fendles/core/schema/quoteIdent'
import type { ServerContext } from '../context'
import { accountFolder } from '../files/filePaths'
import { tablesOfAccounts } from '../storage/accountGuards'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { accountTables } from '../storage/libraryTables'
import { bucketsOf } from '../sync/buckets'
import type { NewPerson, Person } from './people'

/** A new person with an empty library. The Inbox is there from the start: notes fall back on it. */
export function openAccount(
  { db, people }: Pick<ServerContext, 'db' | 'people'>,
  person: NewPerson,
): Person {
  return transaction(db, () => {
    const added = people.add(person)
    const now = isoNow()
    accountRows(db, added.userId).insert(fendles, {
      id: newId(),
      user_id: added.userId,
      name: 'Inbox',
      client_updated_at: now,
      created_at: now,
      updated_at: now,
    })
    return added
  })
}

/** Takes away all that the server holds of a person. */
export async function deleteAccount(context: ServerContext, userId: AccountId): Promise<void> {
  const { db, people, sessions, jobs, log, settings, wakeUps } = context
  const jobsEnded = jobs.endAllOf(userId)
  const email = people.ownerOf(userId)?.email ?? ''
  transaction(db, () => {
    context.sharing.forget(userId)
    for (const { name } of accountTables) {
      db.prepare(`DELETE FROM ${quoteIdent(name)} WHERE "account" = ?`).run(userId)
    }
    sessions.endWithAccount(userId)
    for (const table of ['device_tokens', 'people']) {
      db.prepare(`DELETE FROM ${table} WHERE user_id = ?`).run(userId)
    }
    context.filing.forget(userId)
    context.meaning.forget(userId)
    // Also what the deletes above have noted as changes.
    for (const table of tablesOfAccounts(db)) {
      db.prepare(`DELETE FROM ${quoteIdent(table)} WHERE "account" = ?`).run(userId)
    }
    for (const table of ['attempts', 'guesses']) {
      db.prepare(`DELETE FROM ${table} WHERE email = ?`).run(email)
    }
    // Last, as it also holds what the deletes above would tell the person's devices one by one.
    log.forget(userId, bucketsOf(userId))
  })
  wakeUps.wake(userId)
  try {
    // The rows as they were still stand in the journal beside the database.
    db.exec('PRAGMA wal_checkpoint(TRUNCATE)')
    // They may be in the middle of keeping a picture.
    await jobsEnded
    await rm(accountFolder(settings.dataFolder, userId), { recursive: true, force: true })
  } catch (error) {
    // The account is gone all the same. What is left on the disk goes with the next purge.
    console.error(error)
  }
}
