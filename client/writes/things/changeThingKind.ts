import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { isSameTaskName } from '@fendles/core/things/identityKeys'
import {
  asKind,
  type KindChangeRefusal,
  kindChangeRefusal,
  kindChangeRefusalMessage,
} from '@fendles/core/things/kindChange'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'
import { liveThing } from './liveThing'
import { ThingRuleError } from './thingRuleError'

/** Says that a thing is of another kind. Gives the first note it is on, if any. */
export async function changeThingKind(
  ctx: WriteContext,
  { thingId, from, to }: { thingId: ThingId; from: ThingKind; to: ThingKind },
): Promise<{ noteId: NoteId | null }> {
  const thing = await liveThing(ctx.tx, thingId)
  const refusal = kindChangeRefusal({ from, to }, thing)
  if (refusal) refuse(refusal)

  const noteIds = await notesOf(ctx, thingId)
  const besides = to === 'task' ? await taskNamesOn(ctx, noteIds) : []
  const twin = besides.find((name) => isSameTaskName(name, thing.name))
  if (twin !== undefined) refuse({ code: 'already_a_task', name: twin })

  const columns = asKind(to, thing, new Date(ctx.now))
  await ctx.update(things, thingId, { ...columns, updated_at: ctx.now })
  await ctx.queue({ entity: 'entity_kind', entityId: thingId, op: 'upsert', payload: { from, to } })
  return { noteId: noteIds[0] ?? null }
}

async function notesOf({ tx }: WriteContext, thingId: ThingId): Promise<NoteId[]> {
  const links = await tx.getAll<{ noteId: NoteId }>(
    `SELECT i.id AS noteId FROM item_entities ie JOIN items i ON i.id = ie.item_id
    WHERE ie.entity_id = ? AND ie.deleted_at IS NULL AND i.deleted_at IS NULL
    ORDER BY ie.created_at, i.id`,
    [thingId],
  )
  return links.map(({ noteId }) => noteId)
}

async function taskNamesOn({ tx }: WriteContext, noteIds: readonly NoteId[]): Promise<string[]> {
  const tasks = await tx.getAll<{ name: string }>(
    `SELECT DISTINCT e.name FROM item_entities ie JOIN entities e ON e.id = ie.entity_id
    WHERE ie.item_id IN ${JSON_LIST_SQL} AND e.kind = 'task'
      AND ie.deleted_at IS NULL AND e.deleted_at IS NULL`,
    [JSON.stringify(noteIds)],
  )
  return tasks.map(({ name }) => name)
}

function refuse(reason: KindChangeRefusal): never {
  throw new ThingRuleError(kindChangeRefusalMessage(reason))
}
