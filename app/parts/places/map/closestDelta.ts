import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'

/** The closest automatic zoom, in degrees, except to split a cluster: a place and the streets around it. */
export const CLOSEST_DELTA = FOCUS_DELTA
