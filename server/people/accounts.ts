import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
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

/** What would still tell of the person, or let somebody in, while the rest of their rows goes. */
const FIRST_TO_GO = [
  ...['shares', 'pairing_codes', 'jobs'].map((table) => ({ table, column: Sql`account` })),
  { table: 'device_tokens', column: Sql`user_id` },
]

/**
 * Ends an account for everybody at once: nobody can sign in to it, read it or write in it any more.
 * Its rows and files go after that (`eraseAccounts.ts`), as there may be very many.
 */
export function deleteAccount(context: ServerContext, userId: AccountId): void {
  const { db, people, sessions, jobs, log, wakeUps } = context
  // Whoever takes the rows away waits for them.
  void jobs.endAllOf(userId)
  const email = people.ownerOf(userId)?.email ?? ''
  transaction(db, () => {
    context.sharing.forget(userId)
    // As long as there is somebody whose notes it may move.
    context.sharing.settle()
    sessions.endWithAccount(userId)
    for (const { table, column } of FIRST_TO_GO) {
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
