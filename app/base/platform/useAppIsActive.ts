import { useSyncExternalStore } from 'react'
import { AppState } from 'react-native'

/** Whether the app is in the foreground. */
export function useAppIsActive(): boolean {
  return useSyncExternalStore(subscribe, () => AppState.currentState === 'active')
}

function subscribe(changed: () => void): () => void {
  const changes = AppState.addEventListener('change', changed)
  return () => changes.remove()
}
