import { PREF_KEYS } from '@fendles/app/base/preferences/preferences'
import { useStringPref } from '@fendles/app/base/preferences/useStringPref'

export function usePanelOpen() {
  const { value, isLoading, setValue } = useStringPref(PREF_KEYS.mapPanelCollapsed)
  const isOpen = value !== '1'
  return {
    isOpen,
    isKnown: !isLoading,
    setOpen(next: boolean) {
      if (next !== isOpen) setValue(next ? '0' : '1')
    },
  }
}
