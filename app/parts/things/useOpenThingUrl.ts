import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import type { ThingKindDefinition } from '@fendles/core/things/kinds/defineThingKind'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { useEffect, useRef } from 'react'
import { useClient } from '../../base/library/useClient'
import type { LinkPurpose } from '../../base/links/linkOpener'
import { openLink } from '../../base/links/openLink'
import { markThing } from './thingChanges'

/** Opens a thing's link. Websites are then marked as visited. */
export function useOpenThingUrl({ thingId, kind, state }: SavedThing) {
  const client = useClient()
  const isShown = useRef(true)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return async (link: string, purpose?: LinkPurpose): Promise<void> => {
    const isOpened = await openLink(link, purpose)
    const { opened }: ThingKindDefinition = thingKinds[kind]
    // Change nothing if the person has left the page: they may have deleted the thing or signed out.
    if (!isOpened || !isShown.current || !opened || state === opened) return
    await markThing(client, { thingId, state: opened })
  }
}
