import { AppState } from 'react-native'

/** Calls `save` when the system may soon close the app. Returns a function that unsubscribes. */
export function whenAppMayEnd(save: () => void): () => void {
  const listening = AppState.addEventListener('change', (state) => {
    if (state !== 'active') save()
  })
  return () => listening.remove()
}
