import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { NamedThing } from '../../reads/things/namedThings'
import type { WriteContext } from '../runWrite'
import { removeNamedThing, undoRemoveNamedThing } from './namedThings'
import { dropLink, restoreLink } from './thingLinks'

type ThingOnNote = {
  noteId: NoteId
  /** Null if the note's text doesn't name the thing. */
  named: Pick<NamedThing, 'id' | 'thingId'> | null
  /** Null if the thing isn't in the library. */
  thingId: ThingId | null
}

type Removal = Awaited<ReturnType<typeof removeThingFromNote>>

/** Removes a thing from a note's cards, but not from the text. */
export async function removeThingFromNote(
  ctx: WriteContext,
  { noteId, named, thingId }: ThingOnNote,
) {
  const mentions = named ? await removeNamedThing(ctx, named.id) : []
  // A web address in the text doesn't know that its page is in the library, so the page has a link of its own.
  const unlinkedId = named?.thingId ? null : thingId
  if (unlinkedId) await dropLink(ctx, noteId, unlinkedId)
  return { noteId, mentions, unlinkedId }
}

export async function undoRemoveThingFromNote(
  ctx: WriteContext,
  { noteId, mentions, unlinkedId }: Removal,
): Promise<void> {
  await undoRemoveNamedThing(ctx, mentions)
  if (unlinkedId) await restoreLink(ctx, noteId, unlinkedId)
}
