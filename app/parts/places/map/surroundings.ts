import {
  type Coordinates,
  focusRegion,
  type MapRegion,
  sanitizeMapRegion,
} from '@fendles/core/places/mapRegion'
import { CLOSEST_DELTA } from './closestDelta'

export function regionAround(place: Coordinates): MapRegion {
  return focusRegion(place, CLOSEST_DELTA)
}

/** Enlarges a small region, so that people recognize where it is. */
export function withSurroundings(region: MapRegion): MapRegion {
  return sanitizeMapRegion({
    ...region,
    latitudeDelta: Math.max(region.latitudeDelta, CLOSEST_DELTA),
    longitudeDelta: Math.max(region.longitudeDelta, CLOSEST_DELTA),
  })
}
