import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import { type MapType, resolveMapType } from './mapType'
import { offeredMapTypes } from './offeredMapTypes'

export function useMapType() {
  const { value, setValue } = useLibraryFact('pref_map_type')
  return {
    mapType: resolveMapType(value, offeredMapTypes),
    setMapType: (type: MapType) => setValue(type),
    offered: offeredMapTypes,
  }
}
