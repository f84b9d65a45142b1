import { parseWebAddress } from '@fendles/core/links/webAddress'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { withoutEscapes } from '@fendles/core/values/withoutEscapes'
import { coordinatesIn, validPoint } from './coordinates'

type PointInLink = Coordinates & { name: string | null; address: string | null }

const NUMBER = String.raw`([+-]?\d{1,3}\.\d{1,20})`
/** The position of the place itself. Coordinates after an "@" are only the centre of the map. */
const EXACT = new RegExp(`!3d${NUMBER}!4d${NUMBER}`)
const MIDDLE = new RegExp(`@${NUMBER},${NUMBER}`)
/** Coordinates, optionally followed by a name: "57.7,11.96(The skerry)". */
const PAIR = new RegExp(String.raw`^(?:loc:)?${NUMBER}(?:,[\s+]*|[\s+~])${NUMBER}(?:$|[\s+]*\()`)
/** Matches "#map=15/57.7/11.96". */
const FRAGMENT = new RegExp(String.raw`^#(?:map=)?\d{1,2}(?:\.\d+)?/${NUMBER}/${NUMBER}`)

const POINT_PARAMS = [
  'q',
  'query',
  'destination',
  'daddr',
  'll',
  'coordinate',
  'loc',
  'cp',
  'center',
]
const LATITUDE_PARAMS = ['mlat', 'lat', 'latitude']
const LONGITUDE_PARAMS = ['mlon', 'lon', 'lng', 'long', 'longitude']
const NAME_PARAMS = ['q', 'query', 'name', 'title', 'daddr']

export function pointInLink(link: string): PointInLink | null {
  const url = parseWebAddress(link)
  if (!url) return null
  const point = pointOf(url)
  return point && { ...point, ...namedIn(url) }
}

function pointOf({ pathname, searchParams, hash }: URL): Coordinates | null {
  const path = withoutEscapes(pathname)
  const param = (names: string[]) => names.map((name) => searchParams.get(name)).find(Boolean)
  // For a route with several stops, uses the last one.
  const written = [
    ...path.split('/').toReversed(),
    ...POINT_PARAMS.map((name) => searchParams.get(name)),
  ]
  return (
    pointFrom(EXACT.exec(path)) ??
    written.map((text) => pointFrom(PAIR.exec(text ?? ''))).find(Boolean) ??
    validPoint(param(LATITUDE_PARAMS), param(LONGITUDE_PARAMS)) ??
    pointFrom(MIDDLE.exec(path)) ??
    pointFrom(FRAGMENT.exec(hash))
  )
}

function pointFrom(found: RegExpExecArray | null): Coordinates | null {
  return found && validPoint(found[1], found[2])
}

/** Reads the name and address, as in "/place/Café+Husaren,+Haga+Nygata+28/". */
function namedIn({ pathname, searchParams }: URL): Pick<PointInLink, 'name' | 'address'> {
  const [, ofPath = ''] = /\/place\/([^/]+)/.exec(pathname) ?? []
  const texts = [
    withoutEscapes(ofPath).replaceAll('+', ' '),
    ...NAME_PARAMS.map((name) => {
      const text = searchParams.get(name) ?? ''
      return /^[^(]*\((.+)\)$/.exec(text)?.[1] ?? text
    }),
  ]
  const text = texts.find((one) => /\p{L}/u.test(one) && !coordinatesIn(one)) ?? ''
  const [name = '', ...rest] = text.split(',')
  return { name: name.trim() || null, address: rest.join(',').trim() || null }
}
