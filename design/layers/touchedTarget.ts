/** What answers a press or takes the focus. */
const PRESSABLE = 'a, button, input, textarea, select, [tabindex="0"], [role=button]'

/** A mouse that has gone this far pulls something aside: all that can be pulled begins to move here. */
const PULL = 14

let touched: Element | null = null
let pressedAt = { x: 0, y: 0 }
let isPull = false

/**
 * Lets fingers and mice press as on phones. Browsers press whatever lies under the finger as it lifts,
 * which in a sheet that still rises, or a list to which rows come, is something else than what it came
 * down on. And they press what a mouse has only pulled aside.
 */
export function pressWhatIsTouched(): void {
  const options = { capture: true }
  window.addEventListener('pointerdown', beginPress, options)
  window.addEventListener('pointermove', noticePull, options)
  window.addEventListener('mousedown', (event) => isMeant(event) || event.preventDefault(), options)
  window.addEventListener('click', answerClick, options)
}

function beginPress({ pointerType, target, clientX, clientY }: PointerEvent): void {
  touched = pointerType === 'touch' && target instanceof Element ? target : null
  pressedAt = { x: clientX, y: clientY }
  isPull = false
}

function noticePull({ pointerType, buttons, clientX, clientY }: PointerEvent): void {
  if (pointerType !== 'mouse' || buttons === 0) return
  isPull ||= Math.hypot(clientX - pressedAt.x, clientY - pressedAt.y) >= PULL
}

function answerClick(event: MouseEvent): void {
  // Those of keys and of the app itself have no pointer.
  if (event.detail === 0) return
  const meant = isMeant(event) ? null : touched
  touched = null
  if (meant === null && !isPull) return
  event.preventDefault()
  event.stopImmediatePropagation()
  const pressable = meant?.closest<HTMLElement>(PRESSABLE)
  if (!meant || !pressable || !isReachable(meant)) return
  pressable.focus({ preventScroll: true })
  pressable.click()
}

function isMeant({ target }: MouseEvent): boolean {
  // One that was drawn anew is still at its place.
  if (!touched?.isConnected || !(target instanceof Element)) return true
  const [came, lifts] = [touched, target].map((element) => element.closest(PRESSABLE))
  return came === lifts
}

/** Something may have come over it, or it is on its way out. */
function isReachable(element: Element): boolean {
  return !element.closest('[inert]') && getComputedStyle(element).pointerEvents !== 'none'
}
