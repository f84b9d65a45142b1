import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { canonicalizeUrl } from '@fendles/core/links/webAddress'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import type { RowChanges } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { TASK_NAME_FALLBACK } from '@fendles/core/tasks/taskName'
import { isSameTaskName } from '@fendles/core/things/identityKeys'
import {
  asKind,
  asKindBefore,
  isKindUndo,
  type KindChangeRefusal,
  kindChangeRefusal,
  kindChangeRefusalMessage,
} from '@fendles/core/things/kindChange'
import { pageOfThing } from '@fendles/core/things/pageOfThing'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { JSON_LIST_SQL, readOnce } from '../../reads/makeRead'
import { peopleById, peopleExcept, viewersOfFendlesRead } from '../../reads/sharing/people'
import { liveNoteText } from '../note-document/liveNoteText'
import { deleteNotes } from '../notes/deleteNotes'
import { makeNote } from '../notes/makeNote'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { dropLink, writeLink } from './thingLinks'
import { ThingRuleError } from './thingRuleError'

type KindChange = { thingId: ThingId; from: ThingKind; to: ThingKind }

export type ChangedKind = KindChange & {
  wasOnNote: boolean
  /** The note that was created for it. */
  newNote: { id: NoteId; content: string } | null
}

export async function changeThingKind(ctx: WriteContext, change: KindChange): Promise<ChangedKind> {
  const { thingId, from, to } = change
  const thing = await liveThing(ctx.tx, thingId)
  const refusal = kindChangeRefusal({ from, to }, thing)
  if (refusal) refuse(refusal)

  const noteIds = await notesOf(ctx, thingId)
  const otherTaskNames = to === 'task' ? await taskNamesOn(ctx, noteIds) : []
  const sameName = otherTaskNames.find((name) => isSameTaskName(name, thing.name))
  if (sameName !== undefined) refuse({ code: 'already_a_task', name: sameName })

  // Tasks are shown with their notes, so a task without a note would be invisible.
  const wasOnNote = noteIds.length > 0
  const newNote = to === 'task' && !wasOnNote ? await makeNoteForThing(ctx, thing) : null
  await writeKind(ctx, change, asKind(to, thing, new Date(ctx.now)))
  return { ...change, wasOnNote, newNote }
}

/** Also deletes the note that was created for the thing, unless somebody has written in it since. */
export async function undoKindChange(
  ctx: WriteContext,
  { thingId, from, to, newNote }: ChangedKind,
): Promise<void> {
  const thing = await liveThing(ctx.tx, thingId)
  const undo = { thingId, from: to, to: from }
  if (!isKindUndo(undo, thing)) refuse({ code: 'kind_moved', kind: thing.kind })
  await writeKind(ctx, undo, asKindBefore(from, thing))
  if (!newNote || (await liveNoteText(ctx.tx, newNote.id)) !== newNote.content) return
  await dropLink(ctx, newNote.id, thingId)
  await deleteNotes(ctx, [newNote.id])
}

async function writeKind(
  ctx: WriteContext,
  { thingId, from, to }: KindChange,
  columns: RowChanges<typeof things>,
): Promise<void> {
  await ctx.update(things, thingId, { ...columns, updated_at: ctx.now })
  await ctx.queue({ entity: 'entity_kind', entityId: thingId, op: 'upsert', payload: { from, to } })
}

/**
 * Creates a note with the thing's name and the address of its page, on the thing's private fendles. Shared fendles are
 * left out: their members can't see the thing, but they would see the note.
 */
async function makeNoteForThing(
  ctx: WriteContext,
  { id: thingId, name, kind, attributes }: LiveThing,
): Promise<ChangedKind['newNote']> {
  const children = [{ type: 'text' as const, text: collapseWhitespace(name) || TASK_NAME_FALLBACK }]
  const task = serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
  const address = canonicalizeUrl(pageOfThing(kind, attributes))
  const content = address ? `${task}\n\n${address}` : task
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
  await writeLink(ctx, { noteId, thingId, anchor: anchorize(content, 0, task.length) })
  return { id: noteId, content }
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
