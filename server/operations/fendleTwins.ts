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
 * Resolves the id of a fendle that was merged with one of the same name. This happens if two devices create it while
 * offline: the first is kept, and changes to the second apply to it.
 */
export function resolveTwinId(rows: AccountRows, id: FendleId): FendleId {
  return rows.find(fendle_twins, id)?.kept_id ?? id
}

/**
 * The fendle that now contains the content of this one. An offline device may not know yet that the fendle was merged
 * into another.
 */
export function resolveMergedFendle(rows: AccountRows, id: FendleId): FendleId {
  const keptId = resolveTwinId(rows, id)
  const deletedAt = rows.find(fendles, keptId)?.deleted_at
  if (!deletedAt) return keptId
  // Ignore older merges: the fendle was restored after them and later deleted by hand.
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
