import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { AppState } from 'react-native'

/** Each call needs its own tag, because several can be active at once. */
let tags = 0

export function keepScreenOn(): () => void {
  const tag = `screen-${++tags}`
  const keep = () => void activateKeepAwakeAsync(tag).catch(ignoreRefusal)
  // Browsers release the wake lock whenever the page is hidden.
  const returning = AppState.addEventListener('change', (state) => {
    if (state === 'active') keep()
  })
  if (AppState.currentState === 'active') keep()
  return () => {
    returning.remove()
    deactivateKeepAwake(tag).catch(ignoreRefusal)
  }
}

/** In power-saving mode a device may refuse. */
const ignoreRefusal = () => {}
