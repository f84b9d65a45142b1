import type { LinkPurpose } from '@fendles/app/base/links/linkOpener'
import { productLink } from '@fendles/app/parts/things/productLink'
import { safeLink } from '@fendles/app/parts/things/thingUrl'
import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'

export type OutsideLink = { label: string; url: string; purpose?: LinkPurpose }

/** The page of a product, or the tickets for an event. */
export function outsideLink(thing: ThingOnNote): OutsideLink | null {
  const { attributes } = thing
  if (attributes.kind === 'event') {
    const url = safeLink(attributes.ticketRef)
    return url === null ? null : { label: 'Get tickets', url }
  }
  return productLink({ thing, notes: [] })
}
