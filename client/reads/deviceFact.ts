import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

/** One of the device's facts in this library, for screens that follow it. */
export function deviceFactRead(name: string): Read<{ value: string }> {
  return makeRead(Sql`SELECT value FROM client_state WHERE name = ?`, [name])
}

/** Several by their names. */
export function deviceFactsNamedRead(
  names: readonly string[],
): Read<{ name: string; value: string }> {
  return makeRead(Sql`SELECT name, value FROM client_state WHERE name IN ${JSON_LIST_SQL}`, [
    JSON.stringify(names),
  ])
}

/** All whose names begin with `prefix`. */
export function deviceFactsRead(prefix: string): Read<{ name: string; value: string }> {
  // LIKE would take "_" and "%" for wildcards.
  return makeRead(Sql`SELECT name, value FROM client_state WHERE substr(name, 1, ?) = ?`, [
    prefix.length,
    prefix,
  ])
}
