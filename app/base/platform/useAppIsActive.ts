import { useSyncExternalStore } from 'react'
import { AppState } from 'react-native'

/** Whether the person has the app before them. */
export function useAppIsActive(): boolean {
  return useSyncExternalStore(subscribe, () => AppState.currentState === 'active')
}

function subscribe(changed: () => void): () => void {
  const changes = AppState.addEventListener('change', changed)
  return () => changes.remove()
}
