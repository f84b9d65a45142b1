import { isTextField } from './isTextField'

/** True until somebody uses a pointer, because screen readers press buttons with neither a pointer nor a key. */
let isUsed = true

const onPointer = () => {
  isUsed = false
}
const onKey = ({ key, target }: KeyboardEvent) => {
  // Typing in a text field doesn't count, because it also follows a tap.
  if (key === 'Tab' || key === 'Escape' || !isTextField(target)) isUsed = true
}
// `RootLayout` imports this module first. Otherwise it would only run when it is first used, and miss the first taps, and
// each Escape that closes a layer (`design/layers/browserBack`).
window.addEventListener('pointerdown', onPointer, { capture: true })
window.addEventListener('keydown', onKey, { capture: true })

export function isUsingKeyboard(): boolean {
  return isUsed
}
