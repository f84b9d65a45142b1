import {
  type ThingOnPage,
  thingOnPage,
  thingPageRead,
} from '@fendles/client/reads/things/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type ReadResult, useRead } from '../../base/library/useRead'

/** Null while loading, and if the thing doesn't exist. */
export function useThing(thingId: ThingId): ReadResult<ThingOnPage | null> {
  return useRead(thingPageRead(thingId), thingOnPage)
}
