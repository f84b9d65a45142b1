import type { NamedThing } from '@fendles/client/reads/namedThings'
import type { NoteContextThing } from '@fendles/client/reads/noteContext'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { isoInstant } from '@fendles/core/dates/isoInstant'
import { dayKeyInZone, isDayKey } from '@fendles/core/dates/zones'
import { type EventTimes, NO_EVENT_COLUMNS } from '@fendles/core/events/eventTimes'
import { urlHost } from '@fendles/core/links/webAddress'
import { priceWording } from '@fendles/core/things/priceWording'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { spanOfEvent } from '../../../../base/dates/eventSpan'
import { chipDayWording, chipWording, timeRowWording } from '../../../../base/dates/whenWording'

/** When and where the words are read. */
export type Moment = { now: Date; zone: string }

type Facts = readonly (string | number | false | null | undefined)[]

/** What is worth knowing of a saved thing, in a line; null for one of which nothing is known. */
export function thingFacts(thing: NoteContextThing, moment: Moment): string | null {
  return joined(factsOf(thing, moment))
}

export function joined(facts: Facts): string | null {
  const words = facts.map((fact) => String(fact || '').trim())
  return words.filter((word) => word !== '').join(SEPARATOR) || null
}

function factsOf(
  { attributes, formattedAddress, event, venue }: NoteContextThing,
  moment: Moment,
): Facts {
  switch (attributes.kind) {
    case 'book':
      return [attributes.authors?.[0]]
    case 'movie_tv': {
      const { season, episode } = attributes.position ?? {}
      return [season && episode && `S${season} E${episode}`, attributes.year]
    }
    case 'recipe':
      return [attributes.servings && `Serves ${attributes.servings}`]
    case 'product': {
      const { brand, model, price } = attributes
      return [brand, model, price && priceWording(price)]
    }
    case 'article_paper':
      return [attributes.authors?.[0] ?? attributes.publisher]
    case 'podcast': {
      const { showName, episodeNumber, durationMinutes, publishedAt } = attributes
      const number = episodeNumber && `Episode ${episodeNumber}`
      return [
        showName,
        number,
        durationMinutes && `${durationMinutes} min`,
        dayOf(publishedAt, moment),
      ]
    }
    case 'website':
      return [urlHost(attributes.url)]
    case 'event':
      return [eventWording(event, moment), venue?.name ?? attributes.venueName]
    case 'place':
      return [formattedAddress]
    default:
      return []
  }
}

/** What the page of a thing tells, while nothing of it is saved. */
export function pageFacts({ match, kind }: NamedThing, moment: Moment): string | null {
  const { price, startsAt, venue } = match?.facts ?? {}
  if (kind === 'app' && price) {
    return joined([price.amount === 0 ? 'Free' : priceWording(price), match?.creator])
  }
  return kind === 'event' ? joined([startsAt && statedWording(startsAt, moment), venue]) : null
}

/** A page states a day, or a time that may lack its zone. */
function statedWording(startsAt: string, moment: Moment): string | null {
  const { now, zone } = moment
  if (isDayKey(startsAt)) return chipDayWording(startsAt, dayKeyInZone(now, zone))
  const instant = isoInstant(startsAt, zone)
  if (instant === null) return null
  return eventWording({ ...NO_EVENT_COLUMNS, startsAt: new Date(instant).toISOString() }, moment)
}

function eventWording(event: EventTimes, { now, zone }: Moment): string | null {
  const when = spanOfEvent(event, zone)
  if (!when) return null
  const today = dayKeyInZone(now, zone)
  const { span, openEnded } = when
  if (!openEnded) return chipWording(span, today)
  return `${chipDayWording(span.startDay, today)}, ${timeRowWording(span, today, true)}`
}

function dayOf(date: string | undefined, { now, zone }: Moment): string | null {
  const instant = date === undefined ? null : isoInstant(date, zone)
  return instant === null ? null : dayMonthToken(new Date(instant), now, zone)
}
