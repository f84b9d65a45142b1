import { quoteText, Sql } from '@fendles/core/schema/sql'
import { hasTable } from '../../database/hasTable'
import type { SqlRow } from '../../database/port'
import type { OlderFile } from './olderLibrary'

/** Who uses this phone. A person and their library have different ids, and the older file may name either. */
export type People = {
  /** The ids of whoever is signed in. */
  own: readonly string[]
  /** Those of everybody else who had their library here since the older one. */
  others: readonly string[]
}

/** In rows from before the first sign-in. */
const NOT_SIGNED_IN = 'local-pending-sync'

export type Owner = {
  /** "somebody": this phone doesn't know them yet. The library of "others" has taken it over. */
  who: 'own' | 'others' | 'somebody'
  ids: readonly string[]
}

export async function readOwner(file: OlderFile, { own, others }: People): Promise<Owner> {
  const sql = Sql`SELECT value FROM sync_state
    WHERE key = 'owner_user_id' AND value != ${quoteText(NOT_SIGNED_IN)}`
  const fact = (await hasTable(file, 'sync_state')) ? await file.get<{ value: string }>(sql) : null
  const id = fact?.value ?? null
  // A file that never learned its owner is that of the first person who comes.
  const isOwn = id === null ? others.length === 0 : own.includes(id)
  if (isOwn) return { who: 'own', ids: [...own, NOT_SIGNED_IN] }
  if (id === null || others.includes(id)) return { who: 'others', ids: [] }
  return { who: 'somebody', ids: [id, NOT_SIGNED_IN] }
}

/** Rows that name nobody are those of the file's owner. */
export function isRowOf({ ids }: Owner, { user_id: id }: SqlRow): boolean {
  return id === undefined || id === null || ids.includes(String(id))
}
