import { AppState } from 'react-native'

export function whenAppMayEnd(save: () => void): () => void {
  const listening = AppState.addEventListener('change', (state) => {
    if (state !== 'active') save()
  })
  return () => listening.remove()
}
