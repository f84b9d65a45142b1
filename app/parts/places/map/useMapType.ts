import { PREF_KEYS } from '@fendles/app/base/preferences/preferences'
import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import { type MapType, resolveMapType } from './mapType'
import { offeredMapTypes } from './offeredMapTypes'

export function useMapType() {
  const { value, setValue } = useStringPref(PREF_KEYS.mapType)
  return {
    mapType: resolveMapType(value, offeredMapTypes),
    setMapType: (type: MapType) => setValue(type),
    offered: offeredMapTypes,
  }
}
