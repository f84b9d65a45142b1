import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'

export const PANEL_FACT = 'pref_map_panel_collapsed'

export function usePanelOpen() {
  const { value, isLoading, setValue } = useLibraryFact(PANEL_FACT)
  const isOpen = value !== '1'
  return {
    isOpen,
    isKnown: !isLoading,
    setOpen(next: boolean) {
      if (next !== isOpen) setValue(next ? '0' : '1')
    },
  }
}
