import { AppState } from 'react-native'

/** Calls `save` when the system may soon end the app. Returns the way to stop listening. */
export function whenAppMayEnd(save: () => void): () => void {
  const listening = AppState.addEventListener('change', (state) => {
    if (state !== 'active') save()
  })
  return () => listening.remove()
}
