import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { things } from '@fendles/core/schema/things'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import { cutText } from '@fendles/core/values/cutText'
import type { WriteContext } from '../runWrite'
import { removeNamedThing } from '../things/namedThings'
import { writeLink } from '../things/thingLinks'

/** Creates an empty recipe to fill in by hand when the note's recipe couldn't be read. */
export async function startRecipeByHand(
  ctx: WriteContext,
  { noteId, title, namedThingId }: { noteId: NoteId; title: string; namedThingId: string },
): Promise<ThingId> {
  const id: ThingId = ctx.newId()
  // Social media posts often have their whole text as the title.
  const name = cutText(title, NAME_MAX_LENGTH)
  const attributes = { kind: 'recipe' } as const
  await ctx.insert(things, {
    id,
    name,
    kind: 'recipe',
    normalized_name: uniqueIdentityKey(),
    attributes,
    created_by: 'user',
    name_status: 'corrected',
    created_at: ctx.now,
    updated_at: ctx.now,
  })
  const payload = { name, kind: 'recipe', attributes } as const
  await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
  await writeLink(ctx, { noteId, thingId: id })
  await removeNamedThing(ctx, namedThingId)
  return id
}
