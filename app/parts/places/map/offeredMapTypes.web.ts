import { MAP_TILES } from '@fendles/app/base/config/buildConfig'
import type { MapType } from './mapType'

const { satellite, hybrid } = MAP_TILES

/** Without pictures for it, a look can't be had. */
export const offeredMapTypes: readonly MapType[] = [
  'standard',
  ...(satellite ? (['satellite'] as const) : []),
  ...(hybrid ? (['hybrid'] as const) : []),
]
