import { useClient } from '@fendles/app/base/library/useClient'
import { useSyncExternalStore } from 'react'
import { libraryExportOf } from './libraryExport'

export function useLibraryExport() {
  const { phase, ...actions } = libraryExportOf(useClient())
  return { ...actions, phase: useSyncExternalStore(phase.subscribe, phase.get) }
}
