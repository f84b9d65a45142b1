import type { Coordinates } from '@fendles/core/places/mapRegion'

/** Anything with a position on a map. */
export type MapPin = Coordinates & { id: string }
