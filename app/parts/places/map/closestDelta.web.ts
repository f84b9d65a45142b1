import { FOCUS_DELTA } from '@fendles/core/places/mapRegion'
import { MAP_TILES } from '../../../base/config/buildConfig'

/** Without streets, what is closer than this is one plain colour. */
export const CLOSEST_DELTA = MAP_TILES.standard ? FOCUS_DELTA : 0.2
