import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'

/** The map never zooms in closer than this many degrees by itself, except to split a cluster. */
export const CLOSEST_DELTA = FOCUS_DELTA
