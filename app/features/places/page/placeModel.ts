import type { Moment } from '@fendles/app/base/dates/useMoment'
import { savedLine } from '@fendles/app/parts/things/thingBase'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { safeLink } from '@fendles/app/parts/things/thingUrl'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { urlHost } from '@fendles/core/links/webAddress'
import { placeTypeWord } from '@fendles/core/places/placeTypes'
import {
  cleanPlaceName,
  isMissingCoordinates,
  placeAddressPart,
  placeHeroCoords,
  placeIsArea,
} from '@fendles/core/places/placeWording'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { SEPARATOR } from '@fendles/core/wording/typography'

export function placeModel({ thing, where }: ThingOnPage, moment: Moment) {
  const place = parseThingAttributes('place', thing.attributes)
  const { subtype = null, hours = [], phone, imageUrl, url } = place
  const name = cleanPlaceName({ ...where, name: thing.name })
  const location = { ...where, placeClass: place.placeClass }
  const isVisited = thing.state === 'visited'
  const visitedOn = isVisited ? dayToken(thing.stateAt, moment) : null
  const link = safeLink(url)
  return {
    name,
    subtype,
    eyebrow: placeTypeWord(subtype) ?? 'Place',
    address: placeAddressPart({ ...where, name }),
    point: placeHeroCoords(location),
    isUnlocated: isMissingCoordinates(location),
    /** True for towns, regions and countries, which have no exact position to change. */
    isArea: placeIsArea(place.placeClass),
    isVisited,
    visitedOn: visitedOn && SEPARATOR + visitedOn,
    hours: hours.map((line) => line.trim()).filter((line) => line !== ''),
    call: callLink(phone),
    link,
    photo: imageUrl?.trim() ? { url: imageUrl.trim(), source: urlHost(link) } : null,
    saved: savedLine(thing.createdAt, moment),
  }
}

/** Null if this isn't a plain phone number. Codes with "*" or "#" could change the phone's settings. */
function callLink(phone: string | undefined): string | null {
  const number = phone?.trim() ?? ''
  if (!/^[\d\s+()./–-]+$/.test(number)) return null
  // The zero in "+46 (0)31" is only dialled within the country.
  const dialled = /^(?:\+|00)/.test(number) ? number.replace(/\(0\)/, '') : number
  const digits = dialled.replace(/[^\d+]/g, '')
  return /^\+?\d{3,15}$/.test(digits) ? `tel:${digits}` : null
}
