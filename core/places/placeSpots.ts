import { haversineMeters } from './distance'
import type { Coordinates } from './mapRegion'

/** In metres. Points closer together than this, such as two entrances of a museum, count as one place. */
const MAX_SPOT_DISTANCE = 10

/** Groups points that are too close together to be distinguished on a map. */
export function placeSpots<Point extends Coordinates>(points: readonly Point[]): Point[][] {
  const spots: [Point, ...Point[]][] = []
  for (const point of points) {
    const spot = spots.find(([first]) => haversineMeters(first, point) <= MAX_SPOT_DISTANCE)
    if (spot) spot.push(point)
    else spots.push([point])
  }
  return spots
}
