import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { placeHeroCoords } from '@fendles/core/places/placeWording'
import type { NoteThing } from '../things/noteThings'

export type NotePlacePoint = Coordinates & {
  place: ThingOnNote
  number: number
}

export function notePlaces(things: readonly NoteThing[]) {
  const places = things.flatMap(({ cardKind, saved }) =>
    cardKind === 'place' && saved?.kind === 'place' ? saved : [],
  )
  const points: NotePlacePoint[] = []
  for (const place of places) {
    const point = placeHeroCoords(place)
    if (point) points.push({ ...point, place, number: points.length + 1 })
  }
  const isWhole = points.length === places.length
  return {
    count: places.length,
    points,
    /** "3 of 5 on the map". Null if all places are on the map, or if none are. */
    onMapLine:
      isWhole || points.length === 0 ? null : `${points.length} of ${places.length} on the map`,
  }
}
