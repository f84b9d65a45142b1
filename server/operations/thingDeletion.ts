import type { ThingId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { ChangeContext } from './outcome'

/** True for links that were deleted with their note. They are only restored with the note. */
const LINK_WENT_WITH_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "items" AS note
  WHERE note."account" = "item_entities"."account" AND note."id" = "item_entities"."item_id"
    AND note."deleted_at" = "item_entities"."deleted_at")`

/** Whether a thing has a link to a note or, if the thing is deleted, whether such a link was deleted with it. */
const IS_IN_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM "item_entities" AS link
  WHERE link."account" = "entities"."account" AND link."entity_id" = "entities"."id"
    AND link."deleted_at" IS "entities"."deleted_at")`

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
  deleteThings(context, partsOf(rows, list, null))
}

export function restoreThing(context: ChangeContext, id: ThingId): void {
  const deletedAt = context.rows.find(things, id)?.deleted_at
  if (deletedAt) restoreThings(context, [id], deletedAt)
}

/** Restores a thing and all its subtasks that were deleted at the same time, including those with a line in a note. */
export function restoreWithSubtasks(context: ChangeContext, id: ThingId, deletedAt: string): void {
  const subtasks = Sql`"parent_entity_id" = ? AND "deleted_at" = ?`
  const subtaskIds = context.rows.idsWhere(things, subtasks, id, deletedAt)
  restoreThings(context, [id, ...subtaskIds], deletedAt)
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
    Sql`${wentWithThem} AND NOT ${LINK_WENT_WITH_NOTE_SQL}`,
    list,
    deletedAt,
  )
  rows.updateWhere(thingFilings, back, wentWithThem, list, deletedAt)
  restoreThings(context, partsOf(rows, list, deletedAt), deletedAt)
}

/**
 * The things that are deleted and restored together with those in `list`: stored occurrences of repeating events, which
 * would otherwise remain as single events, and subtasks that aren't in a note themselves.
 */
function partsOf(rows: AccountRows, list: string, deletedAt: string | null): ThingId[] {
  const occurrences = Sql`"occurrence_of" ${IS_ONE_OF_SQL} AND "deleted_at" IS ?`
  const subtasks = Sql`"parent_entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS ? AND NOT ${IS_IN_NOTE_SQL}`
  return [occurrences, subtasks].flatMap((parts) => rows.idsWhere(things, parts, list, deletedAt))
}
