import type { ThingId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { openPage } from './openPage'
import { openTask } from './openTask'

export function openThing({ thingId, kind }: { thingId: ThingId; kind: ThingKind }): void {
  if (kind === 'task') openTask({ id: thingId })
  else if (kind === 'place') openPage(`/place/${thingId}`)
  else openPage(`/thing/${thingId}`)
}
