import type { StatementSync } from 'node:sqlite'
import type { Sql } from '@fendles/core/schema/sql'
import type { Database } from './database'

const statements = new WeakMap<Database, Map<Sql, StatementSync>>()

/**
 * Caches prepared statements. Preparing one takes longer than running it, and the same few are used again and again.
 */
export function prepared(db: Database, sql: Sql): StatementSync {
  const cache = statements.get(db) ?? new Map<Sql, StatementSync>()
  statements.set(db, cache)
  const statement = cache.get(sql) ?? db.prepare(sql)
  cache.set(sql, statement)
  return statement
}
