import { MAP_TILES } from '@fendles/app/base/config/buildConfig'
import type { MapType } from './mapType'

const { satellite, hybrid } = MAP_TILES

/** Only styles for which the build has map tiles. */
export const offeredMapTypes: readonly MapType[] = [
  'standard',
  ...(satellite ? (['satellite'] as const) : []),
  ...(hybrid ? (['hybrid'] as const) : []),
]
