import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { useEffect } from 'react'
import { AppState } from 'react-native'
import { appLog } from '../frame/appLog'

const TAG = 'cook'

/** Keeps the screen from going dark for as long as the component shows. */
export function useKeepScreenOn(): void {
  useEffect(() => {
    const report = (error: unknown) => appLog.warn('screen.keep_on', { cause: String(error) })
    const keep = () => void activateKeepAwakeAsync(TAG).catch(report)
    // A browser lets the screen go whenever its page is out of sight.
    const returning = AppState.addEventListener('change', (state) => {
      if (state === 'active') keep()
    })
    if (AppState.currentState === 'active') keep()
    return () => {
      returning.remove()
      deactivateKeepAwake(TAG).catch(report)
    }
  }, [])
}
