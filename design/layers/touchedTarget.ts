const PRESSABLE = 'a, button, input, textarea, select, [tabindex="0"], [role=button]'

const MIN_DRAG_DISTANCE = 14

let touched: Element | null = null
let pressedAt = { x: 0, y: 0 }
let isDrag = false

/**
 * Makes a tap click the element that was touched, as on phones. Browsers click what is under the finger at the end of
 * the tap, which can be something else if a sheet is still moving or rows were inserted. Browsers also click after a
 * drag with the mouse, which this prevents.
 */
export function clickTouchedElement(): void {
  const options = { capture: true }
  window.addEventListener('pointerdown', beginPress, options)
  window.addEventListener('pointermove', noticeDrag, options)
  window.addEventListener(
    'mousedown',
    (event) => isOnTouchedElement(event) || event.preventDefault(),
    options,
  )
  window.addEventListener('click', answerClick, options)
}

function beginPress({ pointerType, target, clientX, clientY }: PointerEvent): void {
  touched = pointerType === 'touch' && target instanceof Element ? target : null
  pressedAt = { x: clientX, y: clientY }
  isDrag = false
}

function noticeDrag({ pointerType, buttons, clientX, clientY }: PointerEvent): void {
  if (pointerType !== 'mouse' || buttons === 0) return
  isDrag ||= Math.hypot(clientX - pressedAt.x, clientY - pressedAt.y) >= MIN_DRAG_DISTANCE
}

function answerClick(event: MouseEvent): void {
  // Clicks from the keyboard or from code have no pointer.
  if (event.detail === 0) return
  const meant = isOnTouchedElement(event) ? null : touched
  touched = null
  if (meant === null && !isDrag) return
  event.preventDefault()
  event.stopImmediatePropagation()
  const pressable = meant?.closest<HTMLElement>(PRESSABLE)
  if (!meant || !pressable || !isReachable(meant)) return
  pressable.focus({ preventScroll: true })
  pressable.click()
}

function isOnTouchedElement({ target }: MouseEvent): boolean {
  // A rerender can replace the touched element. The click is then already on its replacement.
  if (!touched?.isConnected || !(target instanceof Element)) return true
  const [pressed, released] = [touched, target].map((element) => element.closest(PRESSABLE))
  return pressed === released
}

/** False if the element has been covered or is being removed. */
function isReachable(element: Element): boolean {
  return !element.closest('[inert]') && getComputedStyle(element).pointerEvents !== 'none'
}
