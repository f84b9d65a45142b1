import { forgetTap, isStrayTap } from './strayTap'
import { clickTouchedElement } from './touchedTarget'

export const withoutStrayTaps = {}

/** All events that a browser sends for one tap. */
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
// Must come after the listeners above, so that stray taps press nothing at all.
clickTouchedElement()

function stop(event: UIEvent): void {
  // The keyboard also causes click events, but without a pointer.
  const isFromKeyboard = event.type === 'click' && event.detail === 0
  if (!isStray || isFromKeyboard) return
  event.stopImmediatePropagation()
  // Prevents the focus from moving to the tapped element.
  if (event instanceof MouseEvent) event.preventDefault()
}
