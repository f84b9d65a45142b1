import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { AppState } from 'react-native'

/** Several may want it at once, so each has a tag of its own. */
let tags = 0

/** Keeps the screen from going dark until the returned function is called. */
export function keepScreenOn(): () => void {
  const tag = `screen-${++tags}`
  const keep = () => void activateKeepAwakeAsync(tag).catch(goesDark)
  // A browser lets the screen go whenever its page is out of sight.
  const returning = AppState.addEventListener('change', (state) => {
    if (state === 'active') keep()
  })
  if (AppState.currentState === 'active') keep()
  return () => {
    returning.remove()
    deactivateKeepAwake(tag).catch(goesDark)
  }
}

/** A device that saves its battery may refuse, and nobody can do anything about that. */
const goesDark = () => {}
