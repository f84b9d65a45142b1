import { FENDLE_GONE_PROBLEM } from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { FENDLE_NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import { fendle_twins } from '../storage/serverTables'
import { Refusal } from './outcome'

export type Fendle = StoredRow<typeof fendles>

/**
 * The fendle that a device means. Two devices may make a fendle of one name while apart: the
 * first is kept, and changes of the second go to it.
 */
export function keptFendleId(rows: AccountRows, id: FendleId): FendleId {
  return rows.find(fendle_twins, id)?.kept_id ?? id
}

export function liveFendle(rows: AccountRows, id: FendleId): Fendle | null {
  const fendle = rows.find(fendles, keptFendleId(rows, id))
  return fendle?.deleted_at === null ? fendle : null
}

/** The fendle to put something on. */
export function fendleToFileOn(rows: AccountRows, id: FendleId): Fendle {
  const fendle = liveFendle(rows, id)
  if (!fendle) throw new Refusal(FENDLE_NOT_FOUND_CODE, FENDLE_GONE_PROBLEM)
  return fendle
}
