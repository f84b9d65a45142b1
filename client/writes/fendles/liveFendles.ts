import { fendleLevelsSql } from '@fendles/core/fendles/fendleLevels'
import type { RuleFendle } from '@fendles/core/fendles/fendleRules'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import { FendleRuleError } from './fendleRuleError'

const SELECT_FENDLES_SQL = Sql`SELECT id, parent_id AS parentId, name FROM categories WHERE deleted_at IS NULL`

export function liveFendle(tx: LibraryReader, fendleId: FendleId): Promise<RuleFendle | null> {
  return tx.get(Sql`${SELECT_FENDLES_SQL} AND id = ?`, [fendleId])
}

/**
 * Returns a fendle that notes can be filed on: the person's own, or a shared one they may edit. Null if it is gone.
 * Fails if the person may only read it.
 */
export async function fileableFendle(
  tx: LibraryReader,
  fendleId: FendleId,
): Promise<RuleFendle | null> {
  const own = await liveFendle(tx, fendleId)
  if (own) return own
  const shared = await tx.get<RuleFendle & { role: string }>(
    // `a` is the person's access to the fendle `f`. It is out of date if `f` has a newer revision.
    Sql`SELECT f.fendle_id AS id, f.parent_id AS parentId, f.name, a.role
    FROM shared_fendle_copies f JOIN shared_fendle_access a
      ON a.fendle_id = f.fendle_id AND a.access_revision >= f.access_revision
    WHERE f.fendle_id = ? ORDER BY a.role = 'editor' DESC`,
    [fendleId],
  )
  if (!shared) return null
  const { role, ...fendle } = shared
  if (role === 'editor') return fendle
  throw new FendleRuleError(`You can only read ${fendle.name}, so nothing can be added to it.`)
}

export function liveFendlesUnder(
  tx: LibraryReader,
  parentId: string | null,
): Promise<RuleFendle[]> {
  return tx.getAll(Sql`${SELECT_FENDLES_SQL} AND parent_id IS ?`, [parentId])
}

/** The ids of the fendle and all fendles nested in it, including shared ones. */
export async function fendleIdsInside(tx: LibraryReader, fendleId: FendleId): Promise<FendleId[]> {
  const rows = await tx.getAll<{ id: FendleId }>(
    Sql`WITH RECURSIVE inside (id) AS (
      SELECT ? UNION SELECT below.id FROM inside JOIN (
        SELECT id, parent_id FROM categories WHERE deleted_at IS NULL
        UNION ALL SELECT fendle_id, parent_id FROM shared_fendle_copies
      ) below ON below.parent_id = inside.id)
    SELECT id FROM inside`,
    [fendleId],
  )
  return rows.map(({ id }) => id)
}

/** Every row on a device is the person's own. */
const LEVELS_SQL = fendleLevelsSql(Sql`true`)

export async function depthAfterMove(
  tx: LibraryReader,
  parentId: FendleId | null,
  ids: readonly FendleId[],
): Promise<number> {
  const found = await tx.get<{ levels: number }>(LEVELS_SQL, [parentId, JSON.stringify(ids)])
  return found?.levels ?? 0
}

/** Two devices may each have created an Inbox. The older Inbox counts. */
export async function liveInboxId(tx: LibraryReader): Promise<FendleId | null> {
  const fendles = await tx.getAll<RuleFendle>(
    Sql`${SELECT_FENDLES_SQL} AND parent_id IS NULL ORDER BY created_at, id`,
  )
  return fendles.find(isInboxFendle)?.id ?? null
}
