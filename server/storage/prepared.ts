import type { StatementSync } from 'node:sqlite'
import type { Sql } from '@fendles/core/schema/sql'
import type { Database } from './database'

const statements = new WeakMap<Database, Map<Sql, StatementSync>>()

/** Caches prepared statements, because preparing one takes longer than running it. */
export function prepared(db: Database, sql: Sql): StatementSync {
  const cache = statements.get(db) ?? new Map<Sql, StatementSync>()
  statements.set(db, cache)
  const statement = cache.get(sql) ?? db.prepare(sql)
  cache.set(sql, statement)
  return statement
}
