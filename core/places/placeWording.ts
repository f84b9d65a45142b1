import { SEPARATOR } from '../wording/typography'
import { type Coordinates, hasResolvedCoords } from './mapRegion'

type NamedPlace = { name: string; formattedAddress: string | null }

/** Removes the address that some sources add to the name: "Corner Café · 12 Oak St". */
export function cleanPlaceName({ name, formattedAddress }: NamedPlace): string {
  const whole = name.trim()
  const cut = whole.lastIndexOf(SEPARATOR)
  const tail = whole.slice(cut + SEPARATOR.length).trim()
  if (cut < 1 || tail === '') return whole
  const rest = restAfter(formattedAddress?.trim() ?? '', tail)
  return rest !== null && /^(?:$|[, ])/.test(rest) ? whole.slice(0, cut).trim() : whole
}

/** The address without the place's name. Null if nothing is left. */
export function placeAddressPart({ name, formattedAddress }: NamedPlace): string | null {
  const address = formattedAddress?.trim() ?? ''
  const ownName = name.trim()
  const rest = ownName === '' ? null : restAfter(address, ownName)
  if (rest === '') return null
  return (rest?.startsWith(',') ? rest.slice(1).trim() : address) || null
}

/** The address shortened for a row: without "USA" and ZIP codes. */
export function conciseAddressPart(place: NamedPlace): string | null {
  const address = placeAddressPart({ ...place, name: cleanPlaceName(place) })
  const short = address
    ?.replace(/,\s*(?:USA|United States)$/i, '')
    .replace(/,\s*([A-Z]{2})\s+\d{5}(?:-\d{4})?(?=$|,)/, ', $1')
  return short?.trim() || null
}

/** The text after `start`. Null if `text` begins differently. Ignores case. */
function restAfter(text: string, start: string): string | null {
  const beginning = text.slice(0, start.length)
  return beginning.toLowerCase() === start.toLowerCase() ? text.slice(start.length) : null
}

type LocatedPlace = { lat: number | null; lng: number | null; placeClass?: string | null }

/** Towns, regions and countries have no exact point. */
export function placeIsArea(placeClass: string | null | undefined): boolean {
  return ['locality', 'region', 'country'].includes(placeClass ?? '')
}

/** Where a map shows the place. Null if it is an area or its coordinates are unknown. */
export function placeHeroCoords({ placeClass, ...place }: LocatedPlace): Coordinates | null {
  if (placeIsArea(placeClass) || !hasResolvedCoords(place)) return null
  return { lat: place.lat, lng: place.lng }
}

export function isMissingCoordinates(place: LocatedPlace): boolean {
  return !placeIsArea(place.placeClass) && placeHeroCoords(place) === null
}
