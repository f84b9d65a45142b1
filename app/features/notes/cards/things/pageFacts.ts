import type { Moment } from '@fendles/app/base/dates/useMoment'
import { pageEventWhen } from '@fendles/app/parts/things/eventWhen'
import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import { priceWording } from '@fendles/core/things/priceWording'
import { factLine } from '@fendles/core/wording/factLine'

/** Facts from the page that was found for a thing, shown until the thing is saved. */
export function pageFacts({ match, kind }: NamedThing, moment: Moment): string | null {
  const { price, startsAt, venue } = match?.facts ?? {}
  if (kind === 'app' && price) {
    return factLine([price.amount === 0 ? 'Free' : priceWording(price), match?.creator])
  }
  return kind === 'event' ? factLine([startsAt && pageEventWhen(startsAt, moment), venue]) : null
}
