import { MAP_TILES } from '@fendles/app/base/config/buildConfig'
import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'

/** Without streets, what is closer than this is one plain colour. */
export const CLOSEST_DELTA = MAP_TILES.standard ? FOCUS_DELTA : 0.2
