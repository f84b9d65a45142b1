import { joinSql, Sql } from '@fendles/core/schema/sql'
import { batchesOf } from '@fendles/core/values/batchesOf'
import type { LibraryReader, LibraryTransaction } from './port'

const MAX_NAMES_PER_QUERY = 400

export async function readLibraryFact(db: LibraryReader, name: string): Promise<string | null> {
  const sql = Sql`SELECT value FROM client_state WHERE name = ?`
  return (await db.get<{ value: string | null }>(sql, [name]))?.value ?? null
}

export async function readLibraryFacts(
  db: LibraryReader,
  names: string[],
): Promise<Map<string, string>> {
  const facts = new Map<string, string>()
  for (const batch of batchesOf(names, MAX_NAMES_PER_QUERY)) {
    const placeholders = joinSql(batch.map(() => Sql`?`))
    const sql = Sql`SELECT name, value FROM client_state WHERE name IN (${placeholders})`
    for (const { name, value } of await db.getAll<Fact>(sql, batch)) facts.set(name, value)
  }
  return facts
}

/** Uses `instr`, because LIKE would treat "_" and "%" in a prefix as wildcards. */
export const FACTS_WITH_PREFIX_SQL = Sql`SELECT name, value FROM client_state WHERE instr(name, ?) = 1`

export async function readLibraryFactsWithPrefix(
  db: LibraryReader,
  prefix: string,
): Promise<Map<string, string>> {
  const rows = await db.getAll<Fact>(FACTS_WITH_PREFIX_SQL, [prefix])
  return new Map(rows.map(({ name, value }) => [name, value]))
}

type Fact = { name: string; value: string }

/** Null removes the fact. */
export async function writeLibraryFact(
  tx: LibraryTransaction,
  name: string,
  value: string | null,
): Promise<void> {
  if (value === null) await tx.execute(Sql`DELETE FROM client_state WHERE name = ?`, [name])
  else {
    const sql = Sql`INSERT OR REPLACE INTO client_state (name, value) VALUES (?, ?)`
    await tx.execute(sql, [name, value])
  }
}
