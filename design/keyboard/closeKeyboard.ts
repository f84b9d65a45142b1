import { Keyboard, TextInput } from 'react-native'
import { dismissKeyboardNatively } from './dismissKeyboardNatively'

export const KEYBOARD_SETTLE_MS = 350

/** Something that can keep the focus, and therefore the keyboard, although it isn't visible. */
type HiddenFocusHolder = { release(): void; hidden(): boolean }

const holders = new Set<HiddenFocusHolder>()
let settleCheck: ReturnType<typeof setTimeout> | undefined

/** From now on, `closeKeyboard` also asks this holder to release the focus. */
export function registerHiddenFocusRelease(holder: HiddenFocusHolder | (() => void)): () => void {
  const added =
    typeof holder === 'function' ? { release: holder, hidden: () => true } : { ...holder }
  holders.add(added)
  return () => void holders.delete(added)
}

/**
 * Closes the keyboard, and checks again a moment later, because a field that is being hidden can take the focus
 * back.
 */
export function closeKeyboard(): void {
  hideNow()
  clearTimeout(settleCheck)
  settleCheck = setTimeout(() => {
    const isFocused = Boolean(TextInput.State.currentlyFocusedInput?.())
    if (Keyboard.isVisible() && !isFocused && isFocusHidden()) hideNow()
  }, KEYBOARD_SETTLE_MS)
}

function hideNow(): void {
  for (const { release } of holders) attempt(release)
  Keyboard.dismiss()
  dismissKeyboardNatively()
}

function isFocusHidden(): boolean {
  return [...holders].some(({ hidden }) => attempt(hidden) === true)
}

/** If one holder fails, the others must still release the keyboard. */
function attempt<T>(run: () => T): T | undefined {
  try {
    return run()
  } catch {
    return undefined
  }
}
