import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  type DeletedThing,
  deleteSavedThing,
  restoreSavedThing,
} from '@fendles/client/writes/things/deleteSavedThing'
import { markRecipesMade, markRecipesNotMade } from '@fendles/client/writes/things/recipesMade'
import {
  changeThingFendles,
  type ThingFendleChange,
} from '@fendles/client/writes/things/thingFilings'
import type { ThingId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { filedWording } from './filedWording'
import type { BulkChange } from './useBulkChange'
import type { ChosenFendles } from './useFendleChoice'
import { whatWorks } from './whatWorks'

/** Each goes by itself, so that one that is gone already doesn't hold up the others. */
export function deletingThings(
  client: Pick<LibraryClient, 'write'>,
): BulkChange<ThingId, DeletedThing> {
  return {
    stepSize: 20,
    write: (ids) => whatWorks(ids, async (id) => [await client.write(deleteSavedThing, id)]),
    undo: (all) => whatWorks(all, async (one) => [await client.write(restoreSavedThing, one)]),
    did: (deleted) => `Deleted ${numberWording(deleted.length)}`,
    verb: 'delete those',
  }
}

/** Puts things on some fendles and takes them off others. */
export function filingThings(
  client: Pick<LibraryClient, 'write'>,
  { added, removed }: ChosenFendles,
): BulkChange<ThingId, ThingFendleChange> {
  const idsOf = (fendles: ChosenFendles['added']) => fendles.map(({ id }) => id)
  const choices = { added: idsOf(added), removed: idsOf(removed) }
  const file = async (change: ThingFendleChange) => [await client.write(changeThingFendles, change)]
  return {
    stepSize: 20,
    write: (ids) => whatWorks(ids, (thingId) => file({ thingId, ...choices })),
    undo: (changes) =>
      whatWorks(changes, ({ thingId, added, removed }) =>
        file({ thingId, added: removed, removed: added }),
      ),
    did: ({ length }) => filedWording(length, { added, removed }),
    verb: added.length > 0 ? 'file those' : 'unfile those',
  }
}

export function makingRecipes(
  client: Pick<LibraryClient, 'write'>,
): BulkChange<ThingId, { thingId: ThingId }> {
  const mark = (write: typeof markRecipesMade, thingId: ThingId) =>
    client.write(write, [thingId]).then(() => [{ thingId }])
  return {
    stepSize: 20,
    write: (ids) => whatWorks(ids, (id) => mark(markRecipesMade, id)),
    undo: (made) => whatWorks(made, ({ thingId }) => mark(markRecipesNotMade, thingId)),
    did: ({ length }) => `Made ${numberWording(length)}`,
    verb: 'save that',
  }
}
