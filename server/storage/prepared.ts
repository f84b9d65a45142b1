import type { StatementSync } from 'node:sqlite'
import type { Sql } from '@fendles/core/schema/sql'
import type { Database } from './database'

const statements = new WeakMap<Database, Map<Sql, StatementSync>>()

/**
 * Caches prepared statements. Preparing one takes longer than running it, and the same few are used again and again.
 */
export function prepared(db: Database, sql: Sql): StatementSync {
  const known = statements.get(db) ?? new Map<Sql, StatementSync>()
  statements.set(db, known)
  const statement = known.get(sql) ?? db.prepare(sql)
  known.set(sql, statement)
  return statement
}
