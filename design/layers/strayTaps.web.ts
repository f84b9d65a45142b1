import { forgetTap, isStrayTap } from './strayTap'
import { clickTouchedElement } from './touchedTarget'

/** Empty in browsers, where the listeners below block stray taps (see `isStrayTap`). */
export const withoutStrayTaps = {}

/** The events that follow `pointerdown` when a person taps. */
const laterEvents = [
  'touchstart',
  'touchend',
  'mousedown',
  'mouseup',
  'pointerup',
  'click',
] as const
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
for (const type of laterEvents) window.addEventListener(type, stop, options)
// Must come last, because the listeners above hide stray taps only from listeners added after them.
clickTouchedElement()

function stop(event: UIEvent): void {
  // The keyboard also causes click events, but without a pointer.
  const isFromKeyboard = event.type === 'click' && event.detail === 0
  if (!isStray || isFromKeyboard) return
  event.stopImmediatePropagation()
  // Prevents the focus from moving to the tapped element.
  if (event instanceof MouseEvent) event.preventDefault()
}
