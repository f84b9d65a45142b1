import type { ThingId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { router } from 'expo-router'
import { openNotesNaming } from './openNotesNaming'
import { openTask } from './openTask'

/** Goes to the page of a thing, whatever kind it is of. */
export function openThing({ thingId, kind }: { thingId: ThingId; kind: ThingKind }): void {
  if (kind === 'task') openTask({ id: thingId })
  // They have no pages of their own yet.
  else if (kind === 'place' || kind === 'recipe') openNotesNaming(thingId)
  else router.push(`/thing/${thingId}`)
}
