import { quoteText, Sql } from '@fendles/core/schema/sql'
import { hasTable } from '../../database/hasTable'
import type { SqlRow } from '../../database/port'
import type { OlderFile } from './olderLibrary'

/**
 * The people who use this phone. Both lists contain each person's own id and their library's id,
 * because the older file may contain either as its owner.
 */
export type People = {
  /** The ids of the signed-in person. */
  own: readonly string[]
  /** The ids of everyone else whose library is on this phone. */
  others: readonly string[]
}

/** The owner in rows from before the first sign-in. */
const NOT_SIGNED_IN = 'local-pending-sync'

export type Owner = {
  /**
   * "migrated": the file was already migrated to another person's library on this phone. "unknown": the file's owner
   * hasn't opened their library on this phone with the current app.
   */
  who: 'signed_in' | 'migrated' | 'unknown'
  ids: readonly string[]
}

export async function readOwner(file: OlderFile, { own, others }: People): Promise<Owner> {
  const sql = Sql`SELECT value FROM sync_state
    WHERE key = 'owner_user_id' AND value != ${quoteText(NOT_SIGNED_IN)}`
  const fact = (await hasTable(file, 'sync_state')) ? await file.get<{ value: string }>(sql) : null
  const id = fact?.value ?? null
  // A file without a recorded owner belongs to the first person who signs in.
  const isOwn = id === null ? others.length === 0 : own.includes(id)
  if (isOwn) return { who: 'signed_in', ids: [...own, NOT_SIGNED_IN] }
  if (id === null || others.includes(id)) return { who: 'migrated', ids: [] }
  return { who: 'unknown', ids: [id, NOT_SIGNED_IN] }
}

/** Rows without a user belong to the owner of the file. */
export function isRowOf({ ids }: Owner, { user_id: id }: SqlRow): boolean {
  return id === undefined || id === null || ids.includes(String(id))
}
