import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import type { ChangeContext } from './outcome'

/**
 * Deletes a thing with its links and filings. All of them get the time of the person's delete,
 * which tells a restore what went together.
 */
export function deleteThing(context: ChangeContext, id: string): void {
  const { rows, now, madeAt } = context
  const gone = { deleted_at: madeAt, updated_at: now }
  const itsLiveRows = '"entity_id" = ? AND "deleted_at" IS NULL'
  rows.update(things, id, gone)
  rows.updateWhere(thingLinks, gone, itsLiveRows, id)
  rows.updateWhere(thingFilings, gone, itsLiveRows, id)
  // A date of a series that has a row of its own would stay as a single event.
  const dates = rows.where(things, '"occurrence_of" = ? AND "deleted_at" IS NULL', id)
  for (const date of dates) deleteThing(context, date.id)
}

export function restoreThing(context: ChangeContext, id: string): void {
  const { rows, now } = context
  const deletedAt = rows.find(things, id)?.deleted_at
  if (!deletedAt) return
  const back = { deleted_at: null, updated_at: now }
  const wentWithIt = '"entity_id" = ? AND "deleted_at" = ?'
  rows.update(things, id, back)
  rows.updateWhere(thingLinks, back, wentWithIt, id, deletedAt)
  rows.updateWhere(thingFilings, back, wentWithIt, id, deletedAt)
  const dates = rows.where(things, '"occurrence_of" = ? AND "deleted_at" = ?', id, deletedAt)
  for (const date of dates) restoreThing(context, date.id)
}
