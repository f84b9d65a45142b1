import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import type { Coordinates, MapRegion } from '@fendles/core/places/mapRegion'
import { useRef } from 'react'
import {
  encodeSavedRegion,
  hasRegionMoved,
  parseSavedRegion,
  resolveStartRegion,
} from './mapViewport'

export const MAP_REGION_FACT = 'pref_map_viewport'

/** Stores the region that the Map tab showed last. A map opened from another page doesn't change it. */
export function useMapViewport(isTab: boolean) {
  const { value, isLoading, setValue } = useLibraryFact(MAP_REGION_FACT)
  const last = useRef<MapRegion | null>(null)
  return {
    startAmong: (points: readonly Coordinates[]) => resolveStartRegion(value, points),
    isLoading,
    remember(region: MapRegion) {
      if (!isTab || !hasRegionMoved(last.current ?? parseSavedRegion(value), region)) return
      last.current = region
      setValue(encodeSavedRegion(region))
    },
  }
}
