import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { useEffect } from 'react'
import { AppState } from 'react-native'

const TAG = 'cook'

/** Keeps the screen from going dark for as long as the component shows. */
export function useKeepScreenOn(): void {
  useEffect(() => {
    const keep = () => void activateKeepAwakeAsync(TAG).catch(goesDark)
    // A browser lets the screen go whenever its page is out of sight.
    const returning = AppState.addEventListener('change', (state) => {
      if (state === 'active') keep()
    })
    if (AppState.currentState === 'active') keep()
    return () => {
      returning.remove()
      deactivateKeepAwake(TAG).catch(goesDark)
    }
  }, [])
}

/** A device that saves its battery may refuse, and nobody can do anything about that. */
const goesDark = () => {}
