/** The looks of the map, as they are stored. */
export const MAP_TYPES = ['standard', 'mutedStandard', 'satellite', 'hybrid'] as const
export type MapType = (typeof MAP_TYPES)[number]

export const MAP_TYPE_LABEL: Record<MapType, string> = {
  standard: 'Standard',
  mutedStandard: 'Muted',
  satellite: 'Satellite',
  hybrid: 'Hybrid',
}

/** The stored one, if this device has it. */
export function resolveMapType(stored: string | null, offered: readonly MapType[]): MapType {
  return offered.find((type) => type === stored) ?? 'standard'
}
