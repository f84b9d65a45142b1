import { groupNearbyPoints } from '@fendles/core/places/groupNearbyPoints'
import { type Coordinates, hasResolvedCoords } from '@fendles/core/places/mapRegion'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { CardThing } from './cardFacts'
import type { NoteCardSample } from './noteCardSample'

export type BlockPin = Coordinates & { key: string; name: string }

type PictureTile = { kind: 'picture'; key: string; url: string; aspect: number }

/** `aspect` is width divided by height. */
export type BlockTile =
  PictureTile | { kind: 'map'; key: 'map'; aspect: number; pins: readonly BlockPin[] }

const ASPECT = { poster: 2 / 3, square: 1, wide: 1.91, map: 4 / 3 }
const PICTURE_ASPECT: Partial<Record<ThingKind, number>> = {
  movie_tv: ASPECT.poster,
  book: ASPECT.poster,
  recipe: ASPECT.wide,
}

const MAX_TILES = 4

/** The pictures of a note and a map of its places. */
export function noteBlockContent({
  imageUrl,
  things,
}: Pick<NoteCardSample, 'imageUrl' | 'things'>) {
  const ofLink = imageUrl === null ? [] : [pictureTile(imageUrl, ASPECT.wide)]
  const tiles: BlockTile[] = distinct([...ofLink, ...pictureTiles(things)])
  const pins = blockPins(things)
  if (pins.length > 0) tiles.push({ kind: 'map', key: 'map', aspect: ASPECT.map, pins })
  return tiles.slice(0, MAX_TILES)
}

function blockPins(things: readonly CardThing[]): BlockPin[] {
  return things.flatMap((thing, index) => {
    const isSomewhere = thing.kind === 'place' && hasResolvedCoords(thing)
    // 0/0 is in the ocean. It is stored for many addresses that couldn't be found.
    if (!isSomewhere || (thing.lat === 0 && thing.lng === 0)) return []
    return [{ lat: thing.lat, lng: thing.lng, name: thing.name, key: String(index) }]
  })
}

const MAX_PREVIEW_PICTURES = 3

export type SubFendlePreview =
  | { kind: 'map'; pins: readonly BlockPin[] }
  | { kind: 'pictures'; pictures: readonly PictureTile[] }
  | { kind: 'plain' }

export function subFendlePreview(things: readonly CardThing[]): SubFendlePreview {
  // Several notes may be about the same place, which gets a single pin.
  const pins = groupNearbyPoints(blockPins(things)).flatMap((spot) => spot.slice(0, 1))
  if (pins.length > 1) return { kind: 'map', pins }
  const pictures = distinct(pictureTiles(things)).slice(0, MAX_PREVIEW_PICTURES)
  return pictures.length > 1 ? { kind: 'pictures', pictures } : { kind: 'plain' }
}

function pictureTiles(things: readonly CardThing[]): PictureTile[] {
  return things.flatMap(({ kind, pictureUrl }) =>
    pictureUrl === null ? [] : [pictureTile(pictureUrl, PICTURE_ASPECT[kind] ?? ASPECT.square)],
  )
}

function pictureTile(url: string, aspect: number): PictureTile {
  return { kind: 'picture', key: url, url, aspect }
}

/** A recipe often has the same picture as the page it is from. */
function distinct(tiles: readonly PictureTile[]): PictureTile[] {
  const urls = new Set(tiles.map(({ url }) => url))
  return tiles.filter(({ url }) => urls.delete(url))
}
