import { MAP_TILES } from '@fendles/app/base/config/buildConfig'
import type { OutsideService } from '@fendles/core/wire/person'

/** Services that the browser loads the map from. */
export const servicesUsedByPhone: OutsideService[] = Object.values(MAP_TILES).flatMap((address) =>
  address === null ? [] : [{ work: 'map', host: new URL(address).host }],
)
