import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { DeleteChoice } from '@fendles/client/writes/events/calendarLinks'
import {
  type DeletedThing,
  deleteSavedThing,
  restoreSavedThing,
} from '@fendles/client/writes/things/deleteSavedThing'
import {
  markRecipesMade,
  type RecipeCounted,
  undoRecipesCounted,
} from '@fendles/client/writes/things/recipesMade'
import {
  changeThingFendles,
  type ThingFendleChange,
} from '@fendles/client/writes/things/thingFilings'
import { writeEach } from '@fendles/client/writes/writeEach'
import type { ThingId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { filedWording } from './filedWording'
import { type BulkChange, THINGS_PER_STEP } from './useBulkChange'
import type { ChosenFendles } from './useFendleChoice'

type Client = Pick<LibraryClient, 'write'>

/** `choice` is for the copies of events in the phone's calendar. */
export function deletingThings(
  client: Client,
  choice?: DeleteChoice,
): BulkChange<ThingId, DeletedThing> {
  return {
    stepSize: THINGS_PER_STEP,
    write: (ids) =>
      client.write(writeEach<ThingId, DeletedThing>, ids, (ctx, id) =>
        deleteSavedThing(ctx, id, choice),
      ),
    undo: (all) => client.write(writeEach<DeletedThing, unknown>, all, restoreSavedThing),
    did: (deleted) => `Deleted ${numberWording(deleted.length)}`,
    verb: 'delete those',
  }
}

export function filingThings(
  client: Client,
  { added, removed }: ChosenFendles,
): BulkChange<ThingId, ThingFendleChange> {
  const choices = { added: added.map(({ id }) => id), removed: removed.map(({ id }) => id) }
  const file = (changes: readonly ThingFendleChange[]) =>
    client.write(writeEach<ThingFendleChange, ThingFendleChange>, changes, changeThingFendles)
  return {
    stepSize: THINGS_PER_STEP,
    write: (ids) => file(ids.map((thingId) => ({ thingId, ...choices }))),
    undo: (changes) =>
      file(
        changes.map(({ thingId, added, removed }) => ({
          thingId,
          added: removed,
          removed: added,
        })),
      ),
    did: ({ length }) => filedWording(length, { added, removed }),
    verb: added.length > 0 ? 'file those' : 'unfile those',
  }
}

export function markingRecipesMade(client: Client): BulkChange<ThingId, RecipeCounted> {
  return {
    stepSize: THINGS_PER_STEP,
    write: async (ids) => {
      const counted = await client.write(writeEach<ThingId, RecipeCounted[]>, ids, (ctx, id) =>
        markRecipesMade(ctx, [id]),
      )
      return counted.flat()
    },
    undo: (counted) =>
      client.write(writeEach<RecipeCounted, unknown>, counted, (ctx, one) =>
        undoRecipesCounted(ctx, [one]),
      ),
    did: ({ length }) => `Made ${numberWording(length)}`,
    verb: 'save that',
  }
}
