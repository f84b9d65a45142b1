import { inTreeOrder } from '@fendles/client/reads/things/thingFendles'
import {
  type ThingOnPage,
  thingOnPage,
  thingPageRead,
} from '@fendles/client/reads/things/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useFendleTree } from '../fendles/fendleReads'

/** Null while loading, and if the thing doesn't exist. */
export function useThing(thingId: ThingId): ReadResult<ThingOnPage | null> {
  const { data: page, ...read } = useRead(thingPageRead(thingId), thingOnPage)
  const { data: tree } = useFendleTree()
  return { ...read, data: page && { ...page, fendles: inTreeOrder(page.fendles, tree) } }
}
