import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { accountOfBucketSql } from '../sync/buckets'
import type { Database } from './database'

/** SQLITE_CONSTRAINT_TRIGGER. Only the triggers below refuse anything. */
const REFUSED_BY_TRIGGER = 1811

/** Every table with rows of accounts, by the name of their column for it. */
export function tablesOfAccounts(db: Database): string[] {
  // Where the column holds a number, that is of a row which is in one of these.
  const owned = db.prepare(Sql`SELECT t.name FROM pragma_table_list AS t
    JOIN pragma_table_info(t.name) AS c
    WHERE t.type = 'table' AND c.name = 'account' AND c.type = 'TEXT'`)
  return owned.all().map(({ name }) => String(name))
}

/** Whether there is such an account. Of a deleted one, rows are left for a while. */
export function isThereSql(account: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM people WHERE user_id = ${account})`
}

/**
 * For tables that only note what is still to do: of accounts that don't exist, that is nothing.
 * `accountSql` says whose a row is.
 */
export function passOverDeletedAccounts(
  db: Database,
  table: string,
  accountSql = Sql`NEW.account`,
): void {
  const guard = quoteIdent(guardOf(table))
  db.exec(Sql`DROP TRIGGER IF EXISTS ${guard};
    CREATE TRIGGER ${guard} BEFORE INSERT ON ${quoteIdent(table)} WHEN NOT ${isThereSql(accountSql)}
      BEGIN SELECT RAISE(IGNORE); END`)
}

const guardOf = (table: string) => `${table}_of_account`

/**
 * Refuses rows of accounts that don't exist. Much goes on for an account when it is deleted, and
 * whatever wrote a row after that would leave it for good. The tables have to be there already.
 */
export function guardAccounts(db: Database): void {
  for (const name of tablesOfAccounts(db)) {
    db.exec(Sql`CREATE TRIGGER IF NOT EXISTS ${quoteIdent(guardOf(name))}
      BEFORE INSERT ON ${quoteIdent(name)} WHEN NOT ${isThereSql(Sql`NEW.account`)}
      BEGIN SELECT RAISE(ABORT, 'This account was deleted.'); END`)
  }
  // Nor does any device hear how the rest of its rows go.
  passOverDeletedAccounts(db, 'sync_log', accountOfBucketSql(Sql`NEW.bucket`))
}

/** Whether something went on for an account that was deleted meanwhile. */
export function isOfDeletedAccount(error: unknown): boolean {
  return error instanceof Error && 'errcode' in error && error.errcode === REFUSED_BY_TRIGGER
}
