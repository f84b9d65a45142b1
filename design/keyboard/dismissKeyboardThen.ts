import { Keyboard } from 'react-native'
import { dismissKeyboardNatively } from './dismissKeyboardNatively'

/** Continue after this time, because not every platform reports when its keyboard has closed. */
export const KEYBOARD_HIDE_WAIT_MS = 600

/** Android only reports that the keyboard has closed, not that it starts to. */
const KEYBOARD_HIDE_EVENTS = ['keyboardWillHide', 'keyboardDidHide'] as const

/** `run` is called when the keyboard starts to close, or at once if no keyboard is open. */
export function dismissKeyboardThen(run: () => void): void {
  if (!Keyboard.isVisible()) {
    run()
    return
  }

  let finished = false
  const finish = () => {
    if (finished) return
    finished = true
    for (const listener of listeners) listener.remove()
    clearTimeout(timeout)
    run()
  }
  const listeners = KEYBOARD_HIDE_EVENTS.map((event) => Keyboard.addListener(event, finish))
  const timeout = setTimeout(finish, KEYBOARD_HIDE_WAIT_MS)
  Keyboard.dismiss()
  dismissKeyboardNatively()
}
