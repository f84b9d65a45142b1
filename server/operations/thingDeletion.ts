import { entities } from '@fendles/client/schema/entities'
import { entity_categories } from '@fendles/client/schema/fendleTables'
import { item_entities } from '@fendles/client/schema/noteTables'
import type { OperationContext } from './outcome'

/**
 * Deletes a thing with its links and filings. All of them get the time of the person's delete,
 * which tells a restore what went together.
 */
export function deleteThing({ rows, now, madeAt }: OperationContext, id: string): void {
  const gone = { deleted_at: madeAt, updated_at: now }
  const itsLiveRows = '"entity_id" = ? AND "deleted_at" IS NULL'
  rows.update(entities, id, gone)
  rows.updateWhere(item_entities, gone, itsLiveRows, id)
  rows.updateWhere(entity_categories, gone, itsLiveRows, id)
}

export function restoreThing({ rows, now }: OperationContext, id: string): void {
  const deletedAt = rows.find(entities, id)?.deleted_at
  if (!deletedAt) return
  const back = { deleted_at: null, updated_at: now }
  const wentWithIt = '"entity_id" = ? AND "deleted_at" = ?'
  rows.update(entities, id, back)
  rows.updateWhere(item_entities, back, wentWithIt, id, deletedAt)
  rows.updateWhere(entity_categories, back, wentWithIt, id, deletedAt)
}
