import type { MapSize } from '@fendles/app/parts/places/map/mapCanvasProps'
import { withSurroundings } from '@fendles/app/parts/places/map/surroundings'
import { fitRegionFor } from '@fendles/core/places/fitPoints'
import { groupNearbyPoints } from '@fendles/core/places/groupNearbyPoints'
import type { Coordinates, MapRegion } from '@fendles/core/places/mapRegion'

/** Null if there are no points. */
export function noteMapRegion(points: readonly Coordinates[], size: MapSize): MapRegion | null {
  const region = fitRegionFor(points, size)
  return region && groupNearbyPoints(points).length === 1 ? withSurroundings(region) : region
}
