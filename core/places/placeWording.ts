import { SEPARATOR } from '../wording/typography'
import { type Coordinates, hasResolvedCoords } from './mapRegion'

type NamedPlace = { name: string; formattedAddress: string | null }

/** The name without the address that some sources write behind it: "Corner Café · 12 Oak St". */
export function cleanPlaceName({ name, formattedAddress }: NamedPlace): string {
  const whole = name.trim()
  const cut = whole.lastIndexOf(SEPARATOR)
  const tail = whole.slice(cut + SEPARATOR.length).trim()
  if (cut < 1 || tail === '') return whole
  const rest = restAfter(formattedAddress?.trim() ?? '', tail)
  return rest !== null && /^(?:$|[, ])/.test(rest) ? whole.slice(0, cut).trim() : whole
}

/** What the address says besides the name; null where that is nothing. */
export function placeAddressPart({ name, formattedAddress }: NamedPlace): string | null {
  const address = formattedAddress?.trim() ?? ''
  const called = name.trim()
  const rest = called === '' ? null : restAfter(address, called)
  if (rest === '') return null
  return (rest?.startsWith(',') ? rest.slice(1).trim() : address) || null
}

/** The same, short enough for a row: without the country and the ZIP code of the United States. */
export function conciseAddressPart(place: NamedPlace): string | null {
  const address = placeAddressPart({ ...place, name: cleanPlaceName(place) })
  const short = address
    ?.replace(/,\s*(?:USA|United States)$/i, '')
    .replace(/,\s*([A-Z]{2})\s+\d{5}(?:-\d{4})?(?=$|,)/, ', $1')
  return short?.trim() || null
}

/** Null where the text doesn't begin so, in whatever case. */
function restAfter(text: string, start: string): string | null {
  const beginning = text.slice(0, start.length)
  return beginning.toLowerCase() === start.toLowerCase() ? text.slice(start.length) : null
}

type LocatedPlace = { lat: number | null; lng: number | null; placeClass?: string | null }

/** A town, region or country, for which no point stands. */
export function placeIsArea(placeClass: string | null | undefined): boolean {
  return ['locality', 'region', 'country'].includes(placeClass ?? '')
}

/** The point of a place that has one. */
export function placeHeroCoords({ placeClass, ...place }: LocatedPlace): Coordinates | null {
  if (placeIsArea(placeClass) || !hasResolvedCoords(place)) return null
  return { lat: place.lat, lng: place.lng }
}

/** Whether a place should have a point and has none. */
export function placeNoLocation(place: LocatedPlace): boolean {
  return !placeIsArea(place.placeClass) && placeHeroCoords(place) === null
}
