import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { PREF_KEYS } from './preferences'
import { useStringPref } from './useStringPref'

/** The fendle that the person last chose for an event. */
export function useLastEventFendle() {
  const { value, isLoading, setValue } = useStringPref(PREF_KEYS.lastEventFendle)
  return {
    loaded: !isLoading,
    fendleId: value ? idFrom<FendleId>(value) : null,
    remember: (fendleId: FendleId | null) => setValue(fendleId ?? ''),
  }
}
