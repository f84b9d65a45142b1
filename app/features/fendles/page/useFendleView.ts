import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import type { FendleId } from '@fendles/core/ids/recordId'

export type FendleView = 'blocks' | 'list'

/** The view that the person has chosen for this fendle. `view` is null while it is being read. */
export function useFendleView(fendleId: FendleId) {
  const { value, isLoading, setValue } = useStringPref(`pref_fendle_view:${fendleId}`)
  const chosen: FendleView = value === 'list' ? 'list' : 'blocks'
  return { view: isLoading ? null : chosen, setView: (view: FendleView) => setValue(view) }
}
