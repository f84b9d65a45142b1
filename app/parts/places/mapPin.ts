import type { Coordinates } from '@fendles/core/places/mapRegion'

export type MapPin = Coordinates & { id: string }
