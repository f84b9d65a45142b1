import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'

/** How close the map comes by itself, in degrees: to the streets around a place. */
export const CLOSEST_DELTA = FOCUS_DELTA
