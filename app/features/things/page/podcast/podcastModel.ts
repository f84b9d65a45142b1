import type { Moment } from '@fendles/app/base/dates/useMoment'
import { type Fact, factBand } from '@fendles/app/parts/documents/factBand'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { thingUrl } from '@fendles/app/parts/things/thingUrl'
import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { durationWording } from '@fendles/core/wording/durationWording'

const STATES = new Map([
  ['listening', 'Listening'],
  ['listened', 'Listened'],
])

export function podcastModel(page: ThingOnPage, moment: Moment) {
  const { thing } = page
  const podcast = parseThingAttributes('podcast', thing.attributes)
  const { showName, episodeNumber, durationMinutes, publishedAt } = podcast
  const facts: Fact[] = [
    { label: 'Episode', value: episodeNumber === undefined ? '' : String(episodeNumber) },
    { label: 'Length', value: durationWording(durationMinutes) ?? '' },
    { label: 'Published', value: dayToken(publishedAt, moment) ?? '' },
  ]
  const since = thing.state && dayToken(thing.stateAt, moment)
  return {
    show: showName?.trim() || null,
    facts: factBand(facts),
    state: STATES.get(thing.state ?? '') ?? 'To listen',
    since: since && ` · ${since}`,
    isListened: thing.state === 'listened',
    link: thingUrl(page),
  }
}
