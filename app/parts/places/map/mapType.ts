/** Stored under these names. */
export const MAP_TYPES = ['standard', 'mutedStandard', 'satellite', 'hybrid'] as const
export type MapType = (typeof MAP_TYPES)[number]

export const MAP_TYPE_LABEL: Record<MapType, string> = {
  standard: 'Standard',
  mutedStandard: 'Muted',
  satellite: 'Satellite',
  hybrid: 'Hybrid',
}

export function resolveMapType(stored: string | null, offered: readonly MapType[]): MapType {
  return offered.find((type) => type === stored) ?? 'standard'
}
