import type { ThingId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import type { ChangeContext } from './outcome'

/** True for links that were deleted with their note. They are only restored with the note. */
const WENT_WITH_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "items" AS note
  WHERE note."account" = "item_entities"."account" AND note."id" = "item_entities"."item_id"
    AND note."deleted_at" = "item_entities"."deleted_at")`

export function deleteThing(context: ChangeContext, id: ThingId): void {
  deleteThings(context, [id])
}

/** The things' links and filings get the same deletion time, so that they can be restored together. */
export function deleteThings(context: ChangeContext, ids: readonly ThingId[]): void {
  if (ids.length === 0) return
  const { rows, now, madeAt } = context
  const gone = { deleted_at: madeAt, updated_at: now }
  const list = JSON.stringify(ids)
  const theirLiveRows = Sql`"entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`
  rows.updateWhere(things, gone, Sql`"id" ${IS_ONE_OF_SQL}`, list)
  rows.updateWhere(thingLinks, gone, theirLiveRows, list)
  rows.updateWhere(thingFilings, gone, theirLiveRows, list)
  // Also delete the stored occurrences of repeating events, or they would remain as single events.
  const theirOccurrences = Sql`"occurrence_of" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`
  deleteThings(context, rows.idsWhere(things, theirOccurrences, list))
}

export function restoreThing(context: ChangeContext, id: ThingId): void {
  const deletedAt = context.rows.find(things, id)?.deleted_at
  if (deletedAt) restoreThings(context, [id], deletedAt)
}

export function restoreThings(
  context: ChangeContext,
  ids: readonly ThingId[],
  deletedAt: string,
): void {
  if (ids.length === 0) return
  const { rows, now } = context
  const back = { deleted_at: null, updated_at: now }
  const list = JSON.stringify(ids)
  const wentWithThem = Sql`"entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" = ?`
  rows.updateWhere(things, back, Sql`"id" ${IS_ONE_OF_SQL}`, list)
  rows.updateWhere(
    thingLinks,
    back,
    Sql`${wentWithThem} AND NOT ${WENT_WITH_NOTE_SQL}`,
    list,
    deletedAt,
  )
  rows.updateWhere(thingFilings, back, wentWithThem, list, deletedAt)
  const theirOccurrences = Sql`"occurrence_of" ${IS_ONE_OF_SQL} AND "deleted_at" = ?`
  restoreThings(context, rows.idsWhere(things, theirOccurrences, list, deletedAt), deletedAt)
}
