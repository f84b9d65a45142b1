import { forgetTap, isStrayTap } from './strayTap'
import { pressWhatIsTouched } from './touchedTarget'

export const withoutStrayTaps = {}

/** All that a browser tells of one tap. */
const parts = ['touchstart', 'touchend', 'mousedown', 'mouseup', 'pointerup', 'click'] as const
const options = { capture: true }

let isStray = false

window.addEventListener(
  'pointerdown',
  (event) => {
    isStray = isStrayTap({ at: event.timeStamp, x: event.clientX, y: event.clientY })
    if (isStray) event.stopImmediatePropagation()
  },
  options,
)
window.addEventListener('keydown', forgetTap, options)
for (const part of parts) window.addEventListener(part, stop, options)
// After those: a stray tap presses nothing at all.
pressWhatIsTouched()

function stop(event: UIEvent): void {
  // The keyboard clicks too, though without a pointer.
  const isFromKeyboard = event.type === 'click' && event.detail === 0
  if (!isStray || isFromKeyboard) return
  event.stopImmediatePropagation()
  // Else the focus would go there.
  if (event instanceof MouseEvent) event.preventDefault()
}
