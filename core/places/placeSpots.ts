import { haversineMeters } from './distance'
import type { Coordinates } from './mapRegion'

/** Two entrances of one museum are no two places on a map. In metres. */
const SAME_SPOT = 10

/** Points that no map can part. Each stands with the first that is near it. */
export function placeSpots<Point extends Coordinates>(points: readonly Point[]): Point[][] {
  const spots: [Point, ...Point[]][] = []
  for (const point of points) {
    const spot = spots.find(([first]) => haversineMeters(first, point) <= SAME_SPOT)
    if (spot) spot.push(point)
    else spots.push([point])
  }
  return spots
}
