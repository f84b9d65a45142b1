import type { OutsideService } from '@fendles/core/wire/person'
import { MAP_TILES } from '../../../base/config/buildConfig'

/** Whom the browser itself asks. */
export const phoneServices: OutsideService[] = Object.values(MAP_TILES).flatMap((address) =>
  address === null ? [] : [{ work: 'map', host: new URL(address).host }],
)
