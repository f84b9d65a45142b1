import { isoNow } from '@fendles/core/dates/rowTime'
import { FENDLE_GONE_PROBLEM } from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { FENDLE_NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { fendle_twins, librarian_acts } from '../storage/serverTables'
import { Refusal } from './outcome'

export type Fendle = StoredRow<typeof fendles>

/**
 * Returns the id of the fendle that the server kept instead of this one, or else the same id. For
 * example, two offline devices both create a fendle "Garden", and the server only keeps the first.
 */
export function resolveTwinId(rows: AccountRows, id: FendleId): FendleId {
  return rows.find(fendle_twins, id)?.kept_id ?? id
}

/** Like `resolveTwinId`, but also follows merges by the Librarian, which an offline device may not know about yet. */
export function resolveMergedFendle(rows: AccountRows, id: FendleId): FendleId {
  const keptId = resolveTwinId(rows, id)
  const deletedAt = rows.find(fendles, keptId)?.deleted_at
  if (!deletedAt) return keptId
  // Ignore merges from before this deletion, because the fendle was restored after them. The merge that deleted the
  // fendle can have a slightly earlier time than the deletion.
  const since = isoNow(new Date(Date.parse(deletedAt) - 1000))
  const merged = Sql`"op_type" = 'merge_categories' AND "status" = 'applied'
    AND "payload" ->> 'sourceCategoryId' = ? AND "applied_at" > ?`
  const latest = { order: Sql`"applied_at" DESC`, limit: 1 }
  const [merge] = rows.first(librarian_acts, latest, merged, keptId, since)
  return merge ? resolveMergedFendle(rows, JSON.parse(merge.payload).targetCategoryId) : keptId
}

export function liveFendle(rows: AccountRows, id: FendleId): Fendle | null {
  const fendle = rows.find(fendles, resolveTwinId(rows, id))
  return fendle?.deleted_at === null ? fendle : null
}

export function fendleToFileOn(rows: AccountRows, id: FendleId): Fendle {
  const fendle = liveFendle(rows, id)
  if (!fendle) throw new Refusal(FENDLE_NOT_FOUND_CODE, FENDLE_GONE_PROBLEM)
  return fendle
}
