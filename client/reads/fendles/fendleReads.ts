import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import { makeRead, type Read, readOnce } from '../makeRead'

export type FendleTreeRow = {
  id: FendleId
  name: string
  parentId: FendleId | null
  description: string | null
  color: string | null
  icon: string | null
  sortOrder: number
  pinnedAt: string | null
}

export function fendleTreeRead(): Read<FendleTreeRow> {
  return makeRead(
    Sql`SELECT id, name, parent_id AS parentId, description, color, icon, sort_order AS sortOrder,
      pinned_at AS pinnedAt
    FROM categories WHERE deleted_at IS NULL ORDER BY sort_order, id`,
  )
}

type RemovalFactsRow = { id: string; pinnedAt: string | null; createdAt: string | null }

function fendleRemovalFactsRead(): Read<RemovalFactsRow> {
  return makeRead(Sql`SELECT id, pinned_at AS pinnedAt, created_at AS createdAt FROM categories`)
}

type FendleRemovalFacts = { pinned: boolean; createdAt: string | null }

/** Facts that can be reasons to keep a fendle: it is pinned, or new. */
export async function getFendleRemovalFacts(
  db: LibraryReader,
): Promise<Map<string, FendleRemovalFacts>> {
  const rows = await readOnce(db, fendleRemovalFactsRead())
  return new Map(
    rows.map(({ id, pinnedAt, createdAt }) => [id, { pinned: pinnedAt !== null, createdAt }]),
  )
}
