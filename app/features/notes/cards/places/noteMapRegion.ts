import type { MapSize } from '@fendles/app/parts/places/map/mapCanvasProps'
import { withSurroundings } from '@fendles/app/parts/places/map/surroundings'
import { fitRegionFor } from '@fendles/core/places/fitPoints'
import type { Coordinates, MapRegion } from '@fendles/core/places/mapRegion'
import { placeSpots } from '@fendles/core/places/placeSpots'

/** All points of a note, as close as parts them. A single spot has its surroundings. */
export function noteMapRegion(points: readonly Coordinates[], size: MapSize): MapRegion | null {
  const region = fitRegionFor(points, size)
  return region && placeSpots(points).length === 1 ? withSurroundings(region) : region
}
