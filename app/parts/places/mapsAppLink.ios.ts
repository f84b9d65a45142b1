import type { MapsPlace } from './mapsPlace'

export function mapsAppLink({ name, lat, lng }: MapsPlace, query: string): string | null {
  if (lat === null || lng === null) return `maps:?q=${encodeURIComponent(query)}`
  return `maps:?ll=${lat},${lng}&q=${encodeURIComponent(name)}`
}
