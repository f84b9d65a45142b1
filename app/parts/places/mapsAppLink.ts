import type { MapsPlace } from './mapsPlace'

/** The phone offers every app that knows maps. */
export function mapsAppLink({ lat, lng }: MapsPlace, query: string): string | null {
  const point = lat === null || lng === null ? '0,0' : `${lat},${lng}`
  return `geo:${point}?q=${encodeURIComponent(query)}`
}
