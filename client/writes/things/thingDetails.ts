import type { ThingId } from '@fendles/core/ids/recordId'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { things } from '@fendles/core/schema/things'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { attributesForWrite } from '@fendles/core/things/attributesForWrite'
import { editableFieldsOf, editOfThing } from '@fendles/core/things/editableFields'
import { identityKeyAfterRename } from '@fendles/core/things/identityKeys'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { ThingRuleError } from './thingRuleError'

type Attributes = Record<string, unknown>

/** Returns the new attributes, or null to keep the current ones. */
export type EditAttributes = (attributes: Attributes) => Attributes | null

export async function patchThingAttributes(
  ctx: WriteContext,
  { thingId, edit }: { thingId: ThingId; edit: EditAttributes },
): Promise<void> {
  const thing = await liveThing(ctx.tx, thingId)
  const edited = edit(thing.attributes)
  if (edited === null) return
  const attributes = attributesForWrite(edited)
  await ctx.update(things, thingId, { attributes, updated_at: ctx.now })
  const payload = { attributes, expectedFields: { attributes: thing.attributes } }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
}

/** The keys of `values` are fields such as "name" or "authors". */
export async function editThing(
  ctx: WriteContext,
  { thingId, values }: { thingId: ThingId; values: Readonly<Record<string, string>> },
): Promise<void> {
  const thing = await liveThing(ctx.tx, thingId)
  const edit = editOfThing(
    { ...thing, attributeMeta: thing.attribute_meta },
    { fields: editableFieldsOf(thing.kind), values, at: new Date(ctx.now) },
  )
  if (edit.status === 'unchanged') return
  if (edit.status === 'invalid') throw new ThingRuleError(edit.problems.join('\n'))

  const { attributeMeta } = edit
  const attributes = attributesForWrite(edit.attributes)
  const renamed = edit.name === null ? null : renamedColumns(thing, edit.name)
  const row = { attributes, attribute_meta: attributeMeta, ...renamed, updated_at: ctx.now }
  await ctx.update(things, thingId, row)
  const expectedFields = {
    attributes: thing.attributes,
    attributeMeta: thing.attribute_meta,
    ...(renamed && { name: thing.name }),
  }
  const payload = { attributes, attributeMeta, name: renamed?.name, expectedFields }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
}

export async function renameThing(
  ctx: WriteContext,
  { thingId, name: typed }: { thingId: ThingId; name: string },
): Promise<void> {
  const thing = await liveThing(ctx.tx, thingId)
  const renamed = checkedRename(thing, typed)
  await ctx.update(things, thingId, { ...renamed, updated_at: ctx.now })
  const payload = { name: renamed.name }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
}

export function checkedRename(thing: LiveThing, typed: string) {
  const name = typed.trim()
  if (name === '') throw new ThingRuleError('A name cannot be blank.')
  if (name.length > NAME_MAX_LENGTH) throw new ThingRuleError('That name is too long.')
  if (name === thing.name) throw new ThingRuleError('That is already its name.')
  return renamedColumns(thing, name)
}

function renamedColumns({ kind, normalized_name }: LiveThing, name: string) {
  if (kind === 'task' || kind === 'event') {
    // Renaming a task can also change a note, and an event may repeat or be in a read-only calendar.
    throw new WriteContractError('Tasks and events are renamed by writes of their own.')
  }
  return {
    name,
    normalized_name: identityKeyAfterRename({ currentKey: normalized_name, name }),
    name_status: 'corrected',
  }
}
