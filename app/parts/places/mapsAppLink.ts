import type { MapsPlace } from './mapsPlace'

/** A link that opens the phone's maps app, or lets the person choose one. */
export function mapsAppLink({ lat, lng }: MapsPlace, query: string): string | null {
  // With "0,0", maps apps search for `query`.
  const point = lat === null || lng === null ? '0,0' : `${lat},${lng}`
  return `geo:${point}?q=${encodeURIComponent(query)}`
}
