import { useSyncExternalStore } from 'react'
import { AppState } from 'react-native'

export function useAppIsActive(): boolean {
  return useSyncExternalStore(subscribe, () => AppState.currentState === 'active')
}

function subscribe(changed: () => void): () => void {
  const changes = AppState.addEventListener('change', changed)
  return () => changes.remove()
}
