import type { NamedThing } from '@fendles/client/reads/namedThings'
import type { NoteContextThing } from '@fendles/client/reads/noteContext'
import type { ThingId } from '@fendles/core/ids/recordId'
import { namedThingCards, savedThingCards, type ThingCardKind } from '../noteCardKinds'
import { thingState } from './thingState'

/** A thing on a note's cards: named in the note, saved in the library, or both. */
export type NoteThing = { key: string; cardKind: ThingCardKind } & (
  | { named: NamedThing; saved: NoteContextThing | null }
  | { named: null; saved: NoteContextThing }
)

/** The things that have a row, first what the note names. Tasks have a card of their own. */
export function noteThings(
  named: readonly NamedThing[],
  saved: readonly NoteContextThing[],
): NoteThing[] {
  const savedById = new Map(saved.map((thing) => [thing.thingId, thing]))
  const things: NoteThing[] = []
  const shown = new Set<ThingId>()
  for (const one of named) {
    const thing = (one.thingId && savedById.get(one.thingId)) || null
    // What was removed and then linked by hand is shown as a saved thing.
    if (thingState(one, thing !== null) === null) continue
    // The note can name one thing several times.
    if (one.thingId && shown.has(one.thingId)) continue
    if (one.thingId) shown.add(one.thingId)
    if (thing) savedById.delete(thing.thingId)
    if (thing && isOnSourceCard(thing)) continue
    const cardKind = cardKindOf(one, thing)
    if (cardKind === null || (cardKind === 'recipe' && !isRecipe(one, thing))) continue
    things.push({ key: one.id, cardKind, named: one, saved: thing })
  }
  for (const thing of savedById.values()) {
    const cardKind = savedThingCards[thing.kind]
    if (cardKind !== 'tasks' && !isOnSourceCard(thing)) {
      things.push({ key: thing.thingId, cardKind, named: null, saved: thing })
    }
  }
  return things
}

/**
 * What the note's own page became would say the same again on a card of its kind. Books, products and
 * others show more there.
 */
export function isOnSourceCard({ kind, link }: NoteContextThing): boolean {
  return link.foundIn === 'source' && ['article_paper', 'website', 'other'].includes(kind)
}

/** A recipe is there, on its way or couldn't be read. A page found for its name alone is none of these. */
function isRecipe({ status }: NamedThing, saved: NoteContextThing | null): boolean {
  return saved !== null || status === 'looking' || status === 'none'
}

/** The person may have changed the kind of a saved thing. "other" says less than the note does. */
function cardKindOf(named: NamedThing, saved: NoteContextThing | null): ThingCardKind | null {
  const savedKind = saved && savedThingCards[saved.kind]
  if (savedKind === 'tasks') return null
  return savedKind && savedKind !== 'other' ? savedKind : namedThingCards[named.kind ?? 'other']
}
