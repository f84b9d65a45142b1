import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import type { FendleId } from '@fendles/core/ids/recordId'

export type FendleView = 'blocks' | 'list'

export function useFendleView(fendleId: FendleId) {
  const { value, isLoading, setValue } = useLibraryFact(`pref_fendle_view:${fendleId}`)
  const chosen: FendleView = value === 'list' ? 'list' : 'blocks'
  return { view: isLoading ? null : chosen, setView: (view: FendleView) => setValue(view) }
}
