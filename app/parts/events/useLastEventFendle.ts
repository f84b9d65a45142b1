import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { useLibraryFact } from '../../base/library/useLibraryFact'

export const LAST_EVENT_FENDLE_FACT = 'pref_last_event_fendle'

export function useLastEventFendle() {
  const { value, isLoading, setValue } = useLibraryFact(LAST_EVENT_FENDLE_FACT)
  return {
    loaded: !isLoading,
    fendleId: value ? idFrom<FendleId>(value) : null,
    remember: (fendleId: FendleId | null) => setValue(fendleId ?? ''),
  }
}
