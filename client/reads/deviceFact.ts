import { Sql } from '@fendles/core/schema/sql'
import { STATES_WITH_PREFIX_SQL } from '../database/clientState'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

export function deviceFactRead(name: string): Read<{ value: string }> {
  return makeRead(Sql`SELECT value FROM client_state WHERE name = ?`, [name])
}

export function deviceFactsNamedRead(
  names: readonly string[],
): Read<{ name: string; value: string }> {
  return makeRead(Sql`SELECT name, value FROM client_state WHERE name IN ${JSON_LIST_SQL}`, [
    JSON.stringify(names),
  ])
}

export function deviceFactsWithPrefixRead(prefix: string): Read<{ name: string; value: string }> {
  return makeRead(STATES_WITH_PREFIX_SQL, [prefix])
}
