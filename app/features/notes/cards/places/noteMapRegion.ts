import { fitRegionFor } from '@fendles/core/places/fitPoints'
import type { Coordinates, MapRegion } from '@fendles/core/places/mapRegion'
import { placeSpots } from '@fendles/core/places/placeSpots'
import type { MapSize } from '../../../../parts/places/map/mapCanvasProps'
import { withSurroundings } from '../../../../parts/places/map/surroundings'

/** All points of a note, as close as parts them. A single spot has its surroundings. */
export function noteMapRegion(points: readonly Coordinates[], size: MapSize): MapRegion | null {
  const region = fitRegionFor(points, size)
  return region && placeSpots(points).length === 1 ? withSurroundings(region) : region
}
