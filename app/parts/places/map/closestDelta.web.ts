import { MAP_TILES } from '@fendles/app/base/config/buildConfig'
import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'

/**
 * The map never zooms in closer than this many degrees by itself, except to split a cluster. Without map tiles there are
 * no streets, so a closer view could be a single colour.
 */
export const CLOSEST_DELTA = MAP_TILES.standard ? FOCUS_DELTA : 0.2
