import { Sql } from '@fendles/core/schema/sql'
import { FACTS_WITH_PREFIX_SQL } from '../database/libraryFactTable'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

export function libraryFactRead(name: string): Read<{ value: string }> {
  return makeRead(Sql`SELECT value FROM client_state WHERE name = ?`, [name])
}

export function libraryFactsRead(names: readonly string[]): Read<{ name: string; value: string }> {
  return makeRead(Sql`SELECT name, value FROM client_state WHERE name IN ${JSON_LIST_SQL}`, [
    JSON.stringify(names),
  ])
}

export function libraryFactsWithPrefixRead(prefix: string): Read<{ name: string; value: string }> {
  return makeRead(FACTS_WITH_PREFIX_SQL, [prefix])
}
