import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { TASK_NAME_FALLBACK } from '@fendles/core/tasks/taskName'
import { isSameTaskName } from '@fendles/core/things/identityKeys'
import {
  asKind,
  type KindChangeRefusal,
  kindChangeRefusal,
  kindChangeRefusalMessage,
} from '@fendles/core/things/kindChange'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { JSON_LIST_SQL, readOnce } from '../../reads/makeRead'
import { peopleById, peopleExcept, viewersOfFendlesRead } from '../../reads/sharing/people'
import { makeNote } from '../notes/makeNote'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { writeLink } from './thingLinks'
import { ThingRuleError } from './thingRuleError'

/** Returns the first note that the thing was on, if any. */
export async function changeThingKind(
  ctx: WriteContext,
  { thingId, from, to }: { thingId: ThingId; from: ThingKind; to: ThingKind },
): Promise<{ noteId: NoteId | null }> {
  const thing = await liveThing(ctx.tx, thingId)
  const refusal = kindChangeRefusal({ from, to }, thing)
  if (refusal) refuse(refusal)

  const noteIds = await notesOf(ctx, thingId)
  const otherTaskNames = to === 'task' ? await taskNamesOn(ctx, noteIds) : []
  const sameName = otherTaskNames.find((name) => isSameTaskName(name, thing.name))
  if (sameName !== undefined) refuse({ code: 'already_a_task', name: sameName })

  // Tasks are shown with their notes, so a task without a note would be invisible.
  if (to === 'task' && noteIds.length === 0) await makeNoteForThing(ctx, thing)
  const columns = asKind(to, thing, new Date(ctx.now))
  await ctx.update(things, thingId, { ...columns, updated_at: ctx.now })
  await ctx.queue({ entity: 'entity_kind', entityId: thingId, op: 'upsert', payload: { from, to } })
  return { noteId: noteIds[0] ?? null }
}

/**
 * Creates a note that contains only the thing's name, on the thing's private fendles. Shared fendles are left out:
 * their members can't see the thing, but they would see the note.
 */
async function makeNoteForThing(
  ctx: WriteContext,
  { id: thingId, name }: LiveThing,
): Promise<void> {
  const children = [{ type: 'text' as const, text: collapseWhitespace(name) || TASK_NAME_FALLBACK }]
  const content = serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
  const filings = await ctx.tx.getAll<{ fendleId: FendleId }>(
    Sql`SELECT category_id AS fendleId FROM entity_categories
    WHERE entity_id = ? AND deleted_at IS NULL ORDER BY created_at, id`,
    [thingId],
  )
  const fendleIds = filings.map(({ fendleId }) => fendleId)
  const viewers = peopleById(await readOnce(ctx.tx, viewersOfFendlesRead(fendleIds)))
  const isPrivate = (id: FendleId) => peopleExcept(ctx.userId, viewers.get(id) ?? []).length === 0
  const fendles = fendleIds.filter(isPrivate)
  const { id: noteId } = await makeNote(ctx, { content, fendles })
  await writeLink(ctx, { noteId, thingId, anchor: anchorize(content, 0, content.length) })
}

async function notesOf({ tx }: WriteContext, thingId: ThingId): Promise<NoteId[]> {
  const links = await tx.getAll<{ noteId: NoteId }>(
    Sql`SELECT i.id AS noteId FROM item_entities ie JOIN items i ON i.id = ie.item_id
    WHERE ie.entity_id = ? AND ie.deleted_at IS NULL AND i.deleted_at IS NULL
    ORDER BY ie.created_at, i.id`,
    [thingId],
  )
  return links.map(({ noteId }) => noteId)
}

async function taskNamesOn({ tx }: WriteContext, noteIds: readonly NoteId[]): Promise<string[]> {
  const tasks = await tx.getAll<{ name: string }>(
    Sql`SELECT DISTINCT e.name FROM item_entities ie JOIN entities e ON e.id = ie.entity_id
    WHERE ie.item_id IN ${JSON_LIST_SQL} AND e.kind = 'task'
      AND ie.deleted_at IS NULL AND e.deleted_at IS NULL`,
    [JSON.stringify(noteIds)],
  )
  return tasks.map(({ name }) => name)
}

function refuse(reason: KindChangeRefusal): never {
  throw new ThingRuleError(kindChangeRefusalMessage(reason))
}
