import { AppState } from 'react-native'

/** Saves whenever the app goes to the background, because the system may close it there without notice. */
export function whenAppMayEnd(save: () => void): () => void {
  const listening = AppState.addEventListener('change', (state) => {
    if (state !== 'active') save()
  })
  return () => listening.remove()
}
