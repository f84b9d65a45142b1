import { foldName } from '@fendles/core/ids/textFolding'
import type { PlaceType } from '@fendles/core/places/placeTypes'
import { cutText } from '@fendles/core/values/cutText'
import { isRecord } from '@fendles/core/values/recordOf'
import type { ReadPage } from '../links/linkReading'
import { type DataObject, isOfType } from '../links/structuredData'
import { addressOf, textOf } from '../things/pageValues'
import { validPoint } from './coordinates'
import { openingHours } from './openingHours'
import { pointInLink } from './pointInLink'
import type { Whereabouts } from './whereabouts'

const MAX_PART_LENGTH = 100
const MAX_ADDRESS_LENGTH = 250

const TYPES: [types: RegExp, subtype: PlaceType][] = [
  [/^(?:CafeOrCoffeeShop|Bakery|IceCreamShop)$/, 'cafe'],
  [/^(?:BarOrPub|NightClub|Brewery|Winery|Distillery)$/, 'bar'],
  [/^(?:Restaurant|FastFoodRestaurant|FoodEstablishment)$/, 'restaurant'],
  [/^(?:Museum|ArtGallery)$/, 'museum'],
  [/^(?:\w*Theater|MusicVenue|ComedyClub)$/, 'theatre'],
  [/^(?:Hotel|Hostel|Motel|Resort|BedAndBreakfast|Campground|LodgingBusiness)$/, 'hotel'],
  [/^(?:Park|Playground|Zoo)$/, 'park'],
  [/^Beach$/, 'beach'],
  [/^(?:Mountain|Volcano)$/, 'mountain'],
  [/^(?:TrainStation|SubwayStation|BusStation|BusStop|Airport|BoatTerminal)$/, 'station'],
  [/^(?:(?!Online)\w*Store|ShoppingCenter|Florist)$/, 'shop'],
  [/^City$/, 'town'],
]

const AREAS: [types: RegExp, placeClass: string][] = [
  [/^Country$/, 'country'],
  [/^(?:State|AdministrativeArea)$/, 'region'],
]

const OTHER_PLACE = new RegExp(
  `^(?:${[
    'Place',
    'LocalBusiness',
    'Tourist\\w+',
    'CivicStructure',
    'Landmarks\\w*',
    '\\w*BodyOfWater',
    'Library',
    'Aquarium',
    'AmusementPark',
    'PublicSwimmingPool',
    'SkiResort',
    'GolfCourse',
    'PlaceOfWorship',
    '\\w*Church',
    'Mosque',
    'Synagogue',
    '\\w+Temple',
    'Cemetery',
    'EventVenue',
    'StadiumOrArena',
    'HealthClub',
    'DaySpa',
    'HairSalon',
    'Pharmacy',
    'Hospital',
  ].join('|')})$`,
)

export const PLACE = new RegExp(
  [...TYPES.map(([types]) => types), ...AREAS.map(([types]) => types), OTHER_PLACE]
    .map(({ source }) => source)
    .join('|'),
)

/** False if the page only mentions the place, such as the office of its publisher. */
export function isAboutPlace(place: DataObject, page: ReadPage): boolean {
  if (page.data.some((object) => isOfType(object, /Article$|Posting$|Report$/))) return false
  // Companies without a shop use `Store` too, so vague types need an address or coordinates.
  const subtype = typeOf(TYPES, place)
  const isVague = subtype === undefined || subtype === 'shop'
  if (isVague && !whereaboutsOf(place, page.url)) return false
  return new URL(page.url).pathname === '/' || isNamedFirst(place, page)
}

/** "The Tile Museum | Visit Lisbon" is about the museum, "Jobs | The Tile Museum" isn't. */
function isNamedFirst({ name }: DataObject, { title, siteName }: ReadPage): boolean {
  const placeName = foldName(textOf(name) ?? '')
  const site = foldName(siteName ?? '')
  const parts = (title ?? '').split(/\s+[|·•—–:-]\s+/).map(foldName)
  const [heading = placeName] = parts.filter((part) => part !== '' && part !== site)
  return heading.includes(placeName) || placeName.includes(heading)
}

export function placeDetails(place: DataObject, page: ReadPage): Record<string, unknown> {
  return {
    placeClass: typeOf(AREAS, place),
    subtype: typeOf(TYPES, place),
    hours: openingHours(place),
    phone: phoneOf(place.telephone),
    url: page.url,
  }
}

const typeOf = (types: [types: RegExp, name: string][], place: DataObject) =>
  types.find(([wanted]) => isOfType(place, wanted))?.[1]

/** Rejects "*" and "#", because dialling them can change a phone's settings. */
function phoneOf(value: unknown): string | undefined {
  const number = textOf(value, 60)?.replace(/^tel:\s*/i, '') ?? ''
  return /^[+(\d][\d\s()./-]{2,29}$/.test(number) ? number : undefined
}

export function whereaboutsOf(place: DataObject, base: string): Whereabouts | null {
  const geo = isRecord(place.geo) ? place.geo : place
  const map = addressOf(place.hasMap ?? place.map, base)
  const point =
    validPoint(geo.latitude, geo.longitude) ?? (map ? pointInLink(map) : null) ?? pointInLink(base)
  const formattedAddress = postalAddress(place.address) ?? null
  if (!point && !formattedAddress) return null
  return { lat: point?.lat ?? null, lng: point?.lng ?? null, formattedAddress }
}

const countryNames = new Intl.DisplayNames('en', { type: 'region' })

/** Formats an address: "Haga Nygata 28, 413 01 Göteborg, Sweden". */
function postalAddress(value: unknown): string | undefined {
  const [address] = [value].flat()
  if (!isRecord(address)) return textOf(address, MAX_ADDRESS_LENGTH)
  const part = (name: string) => textOf(address[name], MAX_PART_LENGTH)
  const [town, region, code] = ['addressLocality', 'addressRegion', 'postalCode'].map(part)
  const isStateCode = /^[A-Z]{2,3}$/.test(region ?? '')
  const place = isStateCode
    ? [town, [region, code].filter(Boolean).join(' ')]
    : [[code, town].filter(Boolean).join(' ') || region]
  const country = part('addressCountry')
  const parts = [part('streetAddress'), ...place, country && countryName(country)]
  return cutText(parts.filter(Boolean).join(', '), MAX_ADDRESS_LENGTH) || undefined
}

function countryName(country: string): string {
  return /^[A-Z]{2}$/.test(country) ? (countryNames.of(country) ?? country) : country
}
