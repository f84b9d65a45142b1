import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import type { ThingId } from '@fendles/core/ids/recordId'
import { addressKey } from '@fendles/core/links/webAddress'
import { identityKeyOf } from '@fendles/core/things/identityKeys'
import { namedThingCards, savedThingCards, type ThingCardKind } from '../noteCardKinds'
import { foundUrl, thingState } from './thingState'

/** A thing on a note's cards: named in the note, saved in the library, or both. */
export type NoteThing = { key: string; cardKind: ThingCardKind } & (
  | { named: NamedThing; saved: ThingOnNote | null }
  | { named: null; saved: ThingOnNote }
)

/** Things named in the note come first. Tasks are excluded, because they have their own card. */
export function noteThings(
  named: readonly NamedThing[],
  saved: readonly ThingOnNote[],
): NoteThing[] {
  const savedById = new Map(saved.map((thing) => [thing.thingId, thing]))
  const savedByAddress = new Map(
    saved.map((thing) => [identityKeyOf(thing.kind, thing.name, thing.attributes), thing]),
  )
  const things: NoteThing[] = []
  const handled = new Set<ThingId>()
  for (const one of named) {
    // A link in the text has no id, even if its page is saved and on the note.
    const isLink = one.thingId === null && thingState(one, false) === 'found'
    const page = isLink ? savedByAddress.get(addressKey(foundUrl(one)) ?? '') : undefined
    const thingId = one.thingId ?? page?.thingId
    const thing = (thingId && savedById.get(thingId)) || null
    // Skip removed things. The loop below adds those that were linked to the note again.
    if (thingState(one, thing !== null) === null) continue
    // A note can name the same thing several times.
    if (thingId && handled.has(thingId)) continue
    if (thingId) handled.add(thingId)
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
 * The page that a note was made from is only shown on the source card, unless it was saved as a book, a product or
 * something else whose own card shows more.
 */
export function isOnSourceCard({ kind, link }: ThingOnNote): boolean {
  return link.foundIn === 'source' && ['article_paper', 'website', 'other'].includes(kind)
}

/**
 * True for a recipe that is saved, is being read ("looking") or couldn't be read ("none"). False
 * for a web page that was only found by searching for the recipe's name.
 */
function isRecipe({ status }: NamedThing, saved: ThingOnNote | null): boolean {
  return saved !== null || status === 'looking' || status === 'none'
}

/**
 * Prefers the kind of the saved thing, because the person may have corrected it. If that is "other", the kind that the
 * server detected in the note may be more specific.
 */
function cardKindOf(named: NamedThing, saved: ThingOnNote | null): ThingCardKind | null {
  const savedKind = saved && savedThingCards[saved.kind]
  if (savedKind === 'tasks') return null
  return savedKind && savedKind !== 'other' ? savedKind : namedThingCards[named.kind ?? 'other']
}
