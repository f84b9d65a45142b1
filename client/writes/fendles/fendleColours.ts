import {
  type PlannedColour,
  planMissingColours,
  type TopFendle,
} from '@fendles/core/fendles/colourSettle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'
import { changeFendle } from './changeFendle'

/** Gives an unused colour to each top-level fendle that has no colour, until all colours are in use. */
export async function settleFendleColours(ctx: WriteContext): Promise<void> {
  for (const { id, color } of await planTopFendleColours(ctx.tx)) {
    // If another device has already given the fendle a colour, the server keeps that one.
    await changeFendle(ctx, id, { color, onlyIfNoColor: true })
  }
}

export async function planTopFendleColours(
  tx: LibraryReader,
  newFendle?: { id: FendleId; name: string },
): Promise<PlannedColour[]> {
  const tops = await tx.getAll<TopFendle>(
    Sql`SELECT c.id, c.name, c.color, coalesce(counted.notes, 0) AS count
    FROM categories c LEFT JOIN fendle_counts counted ON counted.fendle_id = c.id
    WHERE c.parent_id IS NULL AND c.deleted_at IS NULL`,
  )
  const newcomers = newFendle ? [{ ...newFendle, color: null, count: 0 }] : []
  return planMissingColours([...tops, ...newcomers])
}
