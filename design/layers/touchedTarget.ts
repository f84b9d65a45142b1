/** What answers a press or takes the focus. */
const PRESSABLE = 'a, button, input, textarea, select, [tabindex="0"], [role=button]'

let touched: Element | null = null

/**
 * Browsers press whatever lies under the finger as it lifts. In a sheet that still rises, or a list to
 * which rows come, that is something else than what it came down on, as on phones.
 */
export function pressWhatIsTouched(): void {
  const options = { capture: true }
  window.addEventListener(
    'pointerdown',
    ({ pointerType, target }) => {
      touched = pointerType === 'touch' && target instanceof Element ? target : null
    },
    options,
  )
  window.addEventListener('mousedown', (event) => isMeant(event) || event.preventDefault(), options)
  window.addEventListener('click', answerClick, options)
}

function answerClick(event: MouseEvent): void {
  // Those of keys and of the app itself have no pointer.
  if (event.detail === 0) return
  const meant = isMeant(event) ? null : touched
  touched = null
  if (meant === null) return
  event.preventDefault()
  event.stopImmediatePropagation()
  const pressable = meant.closest<HTMLElement>(PRESSABLE)
  if (pressable === null || !isReachable(meant)) return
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
