import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { PREF_KEYS } from './preferences'
import { useStringPref } from './useStringPref'

export function useLastEventFendle() {
  const { value, isLoading, setValue } = useStringPref(PREF_KEYS.lastEventFendle)
  return {
    loaded: !isLoading,
    fendleId: value ? idFrom<FendleId>(value) : null,
    remember: (fendleId: FendleId | null) => setValue(fendleId ?? ''),
  }
}
