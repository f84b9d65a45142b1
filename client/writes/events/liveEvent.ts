import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { LibraryReader } from '../../database/port'
import { EventRuleError } from './eventRuleError'

export async function liveEvent(tx: LibraryReader, id: string): Promise<StoredRow<typeof things>> {
  const row = await tx.get<StoredRow<typeof things>>(
    Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE id = ? AND kind = 'event' AND deleted_at IS NULL`,
    [id],
  )
  if (!row) throw new EventRuleError('That event is not here.')
  return row
}
