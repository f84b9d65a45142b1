import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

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
