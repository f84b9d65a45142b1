import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'

/** The fewest degrees shown after the map zooms in by itself, except to split a cluster. */
export const CLOSEST_DELTA = FOCUS_DELTA
