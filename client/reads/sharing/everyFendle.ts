import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { MemberRole } from '@fendles/core/wire/sharing'
import type { FendleTreeRow } from '../fendles/fendleTree'
import { makeRead, type Read } from '../makeRead'
import { SHARED_FENDLES_SQL } from './sharedCopies'

/** `ownerId` and `role` are null for the person's own fendles. */
export type AnyFendle = FendleTreeRow & {
  ownerId: AccountId | null
  role: MemberRole | null
}

/** Other people's fendles that the person can only read take no notes. */
export const takesNotes = ({ role }: AnyFendle) => role !== 'reader'

/** The person's own fendles, then those shared with them. */
export function everyFendleRead(): Read<AnyFendle> {
  return makeRead(
    // A fendle shared both directly and through its parent is listed under the parent.
    Sql`SELECT * FROM (SELECT id, name, parent_id AS parentId, description, color, icon, sort_order AS sortOrder,
      pinned_at AS pinnedAt, NULL AS ownerId, NULL AS role
    FROM categories WHERE deleted_at IS NULL
    UNION ALL SELECT f.fendle_id, f.name, max(f.parent_id), f.description, f.color, f.icon,
      f.sort_order, NULL, f.owner_id, a.role
    FROM ${SHARED_FENDLES_SQL} GROUP BY f.fendle_id)
    ORDER BY ownerId IS NOT NULL, sortOrder, id`,
  )
}
