import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { accountOfBucketSql } from '../sync/buckets'
import type { Database } from './database'

/** SQLITE_CONSTRAINT_TRIGGER. Only the triggers below raise this error. */
const REFUSED_BY_TRIGGER = 1811

export function tablesOfAccounts(db: Database): string[] {
  // Skips `filing_words`, where `account` is a number.
  const owned = db.prepare(Sql`SELECT t.name FROM pragma_table_list AS t
    JOIN pragma_table_info(t.name) AS c
    WHERE t.type = 'table' AND c.name = 'account' AND c.type = 'TEXT'`)
  return owned.all().map(({ name }) => String(name))
}

/** Checks `people`, because other tables keep rows of deleted accounts for a while. */
export function accountExistsSql(account: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM people WHERE user_id = ${account})`
}

/** Ignores new rows of accounts that don't exist. `accountSql` is the account of the new row. */
export function ignoreDeletedAccounts(
  db: Database,
  table: string,
  accountSql = Sql`NEW.account`,
): void {
  const guard = quoteIdent(guardOf(table))
  db.exec(Sql`DROP TRIGGER IF EXISTS ${guard};
    CREATE TRIGGER ${guard} BEFORE INSERT ON ${quoteIdent(table)} WHEN NOT ${accountExistsSql(accountSql)}
      BEGIN SELECT RAISE(IGNORE); END`)
}

const guardOf = (table: string) => `${table}_of_account`

/**
 * Refuses new rows of accounts that don't exist. Work for an account may continue after it was deleted, and rows
 * written then would never be removed. The tables must already exist.
 */
export function guardAccounts(db: Database): void {
  for (const name of tablesOfAccounts(db)) {
    // Tables that ignore such rows (`ignoreDeletedAccounts`) keep their trigger, which has the same name.
    db.exec(Sql`CREATE TRIGGER IF NOT EXISTS ${quoteIdent(guardOf(name))}
      BEFORE INSERT ON ${quoteIdent(name)} WHEN NOT ${accountExistsSql(Sql`NEW.account`)}
      BEGIN SELECT RAISE(ABORT, 'This account was deleted.'); END`)
  }
  // Deleting an account's rows adds rows to `sync_log`. Refusing those would stop the deletion.
  ignoreDeletedAccounts(db, 'sync_log', accountOfBucketSql(Sql`NEW.bucket`))
}

/** Whether an error was caused by writing to an account that was deleted in the meantime. */
export function isOfDeletedAccount(error: unknown): boolean {
  return error instanceof Error && 'errcode' in error && error.errcode === REFUSED_BY_TRIGGER
}
