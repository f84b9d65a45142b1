import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  type DeletedThing,
  deleteSavedThing,
  restoreSavedThing,
} from '@fendles/client/writes/things/deleteSavedThing'
import type { ThingId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import type { BulkChange } from './useBulkChange'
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
