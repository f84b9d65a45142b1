import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { type BlockAnchor, NO_ANCHOR } from '@fendles/core/tasks/blockAnchor'
import type { WriteContext } from '../runWrite'

type ThingLink = {
  noteId: NoteId
  thingId: ThingId
  /** The part of the note's text that mentions the thing, or null. If undefined, the link keeps its current value. */
  anchor?: BlockAnchor | null
  /** The id of the checkbox character in the note's document; null if there is no checkbox. */
  lineChar?: string | null
}

/** Links a note with a thing. An existing link is updated, and a removed one restored. */
export async function writeLink(
  ctx: WriteContext,
  { noteId, thingId, anchor, lineChar }: ThingLink,
): Promise<void> {
  const id = pairId(noteId, thingId)
  const spot = { ...(anchor === null ? NO_ANCHOR : anchor), lineChar }
  const columns = {
    created_by: 'user',
    ...columnsOf(thingLinks, spot),
    deleted_at: null,
    updated_at: ctx.now,
  }
  if (await ctx.tx.get(Sql`SELECT 1 FROM item_entities WHERE id = ?`, [id])) {
    await ctx.update(thingLinks, id, columns)
  } else {
    const link = { id, item_id: noteId, entity_id: thingId, created_at: ctx.now }
    await ctx.insert(thingLinks, { ...link, ...columns })
  }
  const payload = { entityId: thingId, ...spot }
  await ctx.queue({ entity: 'item_entity', entityId: noteId, op: 'upsert', payload })
}

export async function dropLink(ctx: WriteContext, noteId: NoteId, thingId: ThingId): Promise<void> {
  const times = { deleted_at: ctx.now, updated_at: ctx.now }
  await ctx.update(thingLinks, pairId(noteId, thingId), times)
  const payload = { entityId: thingId }
  await ctx.queue({ entity: 'item_entity', entityId: noteId, op: 'delete', payload })
}

/** Undoes `dropLink`. */
export async function restoreLink(
  ctx: WriteContext,
  noteId: NoteId,
  thingId: ThingId,
): Promise<void> {
  const times = { deleted_at: null, updated_at: ctx.now }
  await ctx.update(thingLinks, pairId(noteId, thingId), times)
  const payload = { entityId: thingId, isBack: true as const }
  await ctx.queue({ entity: 'item_entity', entityId: noteId, op: 'upsert', payload })
}
