import type { ThingKind } from '@fendles/core/things/thingKinds'

/** Recipes lead to their notes, until they have pages of their own. */
export function hasThingPage(kind: ThingKind): boolean {
  return kind !== 'recipe'
}
