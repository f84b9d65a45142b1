import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { bucketsOf } from '../sync/buckets'
import type { NewPerson, Person } from './people'

/** Creates an account and its Inbox, where notes are put by default. */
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

const DELETED_IMMEDIATELY = [
  ...['shares', 'pairing_codes', 'jobs'].map((table) => ({ table, column: Sql`account` })),
  { table: 'device_tokens', column: Sql`user_id` },
]

/**
 * From this moment, nobody can use the account. `eraseAccounts.ts` then deletes its rows and files, which can take a
 * while.
 */
export function deleteAccount(context: ServerContext, userId: AccountId): void {
  const { db, people, sessions, jobs, log, wakeUps } = context
  // Not awaited here, because `eraseAccounts.ts` waits for the jobs before it deletes the rows.
  void jobs.endAllOf(userId)
  const email = people.ownerOf(userId)?.email ?? ''
  transaction(db, () => {
    context.sharing.forget(userId)
    // Must run while the account still exists, because it may move the person's notes.
    context.sharing.settle()
    sessions.endWithAccount(userId)
    for (const { table, column } of DELETED_IMMEDIATELY) {
      db.prepare(Sql`DELETE FROM ${quoteIdent(table)} WHERE ${column} = ?`).run(userId)
    }
    for (const table of ['attempts', 'guesses']) {
      db.prepare(Sql`DELETE FROM ${quoteIdent(table)} WHERE email = ?`).run(email)
    }
    log.forget(userId, bucketsOf(userId))
    people.remove(userId)
  })
  wakeUps.wake(userId)
}
