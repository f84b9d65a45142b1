import { Keyboard } from 'react-native'
import { dismissKeyboardNatively } from './dismissKeyboardNatively'

/** Continue after this time, because not every platform reports when its keyboard has closed. */
export const KEYBOARD_HIDE_WAIT_MS = 600

const KEYBOARD_HIDE_EVENTS = {
  leaving: ['keyboardWillHide', 'keyboardDidHide'],
  gone: ['keyboardDidHide'],
} as const

type KeyboardWait = keyof typeof KEYBOARD_HIDE_EVENTS

/**
 * `run` is called once, when the keyboard starts to close ("leaving") or has closed ("gone"). If no keyboard is open,
 * it is called at once.
 */
export function dismissKeyboardThen(run: () => void, wait: KeyboardWait = 'gone'): void {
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
  const listeners = KEYBOARD_HIDE_EVENTS[wait].map((event) => Keyboard.addListener(event, finish))
  const timeout = setTimeout(finish, KEYBOARD_HIDE_WAIT_MS)
  Keyboard.dismiss()
  dismissKeyboardNatively()
}
