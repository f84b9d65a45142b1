import { useSyncExternalStore } from 'react'
import { useClient } from '../../../base/library/useClient'
import { libraryExportOf } from './libraryExport'

export function useLibraryExport() {
  const { phase, ...actions } = libraryExportOf(useClient())
  return { ...actions, phase: useSyncExternalStore(phase.subscribe, phase.get) }
}
