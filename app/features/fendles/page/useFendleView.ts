import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import type { FendleId } from '@fendles/core/ids/recordId'

/** How a fendle's page draws what is in it. */
export type FendleView = 'blocks' | 'list'

/** Each fendle keeps the view that the person chose for it. Null while that is being read. */
export function useFendleView(fendleId: FendleId) {
  const { value, isLoading, setValue } = useStringPref(`pref_fendle_view:${fendleId}`)
  const chosen: FendleView = value === 'list' ? 'list' : 'blocks'
  return { view: isLoading ? null : chosen, setView: (view: FendleView) => setValue(view) }
}
