import type { Coordinates } from '@fendles/core/places/mapRegion'

/** Whatever stands on a map. */
export type MapPin = Coordinates & { id: string }
