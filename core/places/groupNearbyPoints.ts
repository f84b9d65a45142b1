import { haversineMeters } from './distance'
import type { Coordinates } from './mapRegion'

/** In metres. */
const MAX_DISTANCE = 10

export function groupNearbyPoints<Point extends Coordinates>(points: readonly Point[]): Point[][] {
  const groups: [Point, ...Point[]][] = []
  for (const point of points) {
    const group = groups.find(([first]) => haversineMeters(first, point) <= MAX_DISTANCE)
    if (group) group.push(point)
    else groups.push([point])
  }
  return groups
}
