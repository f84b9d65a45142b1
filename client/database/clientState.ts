import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { LibraryReader, LibraryTransaction } from './port'

// `client_state` is a key-value table that isn't synced.

const MAX_NAMES_PER_QUERY = 400

export async function readClientState(db: LibraryReader, name: string): Promise<string | null> {
  const sql = Sql`SELECT value FROM client_state WHERE name = ?`
  return (await db.get<{ value: string | null }>(sql, [name]))?.value ?? null
}

export async function readClientStates(
  db: LibraryReader,
  names: string[],
): Promise<Map<string, string>> {
  const states = new Map<string, string>()
  for (let start = 0; start < names.length; start += MAX_NAMES_PER_QUERY) {
    const slice = names.slice(start, start + MAX_NAMES_PER_QUERY)
    const placeholders = joinSql(slice.map(() => Sql`?`))
    const sql = Sql`SELECT name, value FROM client_state WHERE name IN (${placeholders})`
    for (const { name, value } of await db.getAll<State>(sql, slice)) states.set(name, value)
  }
  return states
}

/** Uses `instr`, because LIKE would treat "_" and "%" in a prefix as wildcards. */
export const STATES_WITH_PREFIX_SQL = Sql`SELECT name, value FROM client_state WHERE instr(name, ?) = 1`

export async function readClientStatesWithPrefix(
  db: LibraryReader,
  prefix: string,
): Promise<Map<string, string>> {
  const rows = await db.getAll<State>(STATES_WITH_PREFIX_SQL, [prefix])
  return new Map(rows.map(({ name, value }) => [name, value]))
}

type State = { name: string; value: string }

export async function writeClientState(
  tx: LibraryTransaction,
  name: string,
  value: string,
): Promise<void> {
  const sql = Sql`INSERT OR REPLACE INTO client_state (name, value) VALUES (?, ?)`
  await tx.execute(sql, [name, value])
}

export async function removeClientState(tx: LibraryTransaction, name: string): Promise<void> {
  await tx.execute(Sql`DELETE FROM client_state WHERE name = ?`, [name])
}
