import { MAP_TILES } from '@fendles/app/base/config/buildConfig'
import type { MapType } from './mapType'

const { satellite, hybrid } = MAP_TILES

/** The app can draw the standard map itself. The other two are only available if the build has map tiles for them. */
export const offeredMapTypes: readonly MapType[] = [
  'standard',
  ...(satellite ? (['satellite'] as const) : []),
  ...(hybrid ? (['hybrid'] as const) : []),
]
