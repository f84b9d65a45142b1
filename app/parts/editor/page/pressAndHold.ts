/** The same duration as on iPhones. */
const HOLD_MS = 500

export function pressAndHold(
  element: HTMLElement,
  { press, hold }: { press(): void; hold(): void },
): void {
  element.addEventListener('click', press)
  noticeHolds(element, () => {
    hold()
    return true
  })
}

/**
 * Detects long presses, which some phones' web views don't report, and right clicks. `hold` returns whether it did
 * something.
 */
export function noticeHolds(
  element: HTMLElement,
  hold: (target: EventTarget | null) => boolean,
): void {
  let isHeld = false
  let holding: ReturnType<typeof setTimeout> | undefined
  const stopWaiting = () => clearTimeout(holding)

  element.addEventListener('pointerdown', ({ pointerType, isPrimary, target }) => {
    // A second finger ends a long press.
    stopWaiting()
    if (pointerType !== 'touch' || !isPrimary) return
    holding = setTimeout(() => {
      isHeld = hold(target)
    }, HOLD_MS)
  })
  // Browsers send this event when the page starts to scroll.
  element.addEventListener('pointercancel', stopWaiting)
  // Unlike "pointerup", this event is sent even if the element has been replaced in the meantime.
  element.addEventListener('touchend', (event) => {
    stopWaiting()
    // Prevents the click that follows, because it would close what the long press has opened.
    if (isHeld) event.preventDefault()
    isHeld = false
  })
  element.addEventListener('contextmenu', (event) => {
    stopWaiting()
    if (isHeld || hold(event.target)) event.preventDefault()
  })
}
