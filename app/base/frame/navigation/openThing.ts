import type { ThingId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { router } from 'expo-router'
import { openTask } from './openTask'

/** Goes to the page of a thing, whatever kind it is of. */
export function openThing({ thingId, kind }: { thingId: ThingId; kind: ThingKind }): void {
  if (kind === 'task') openTask({ id: thingId })
  else if (kind === 'place') router.push(`/place/${thingId}`)
  else router.push(`/thing/${thingId}`)
}
