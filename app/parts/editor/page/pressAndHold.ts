/** As long as phones take it. */
const HOLD_MS = 500

/** Tells a press from a finger that stays. */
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
 * Tells of a finger that stays on something, which some phones' web views don't tell of themselves,
 * and of a right click. `hold` says whether it means anything there.
 */
export function noticeHolds(
  element: HTMLElement,
  hold: (target: EventTarget | null) => boolean,
): void {
  let isHeld = false
  let holding: ReturnType<typeof setTimeout> | undefined
  const stopWaiting = () => clearTimeout(holding)

  element.addEventListener('pointerdown', ({ pointerType, target }) => {
    if (pointerType !== 'touch') return
    holding = setTimeout(() => {
      isHeld = hold(target)
    }, HOLD_MS)
  })
  element.addEventListener('pointerup', stopWaiting)
  // The page scrolls instead.
  element.addEventListener('pointercancel', stopWaiting)
  element.addEventListener('touchend', (event) => {
    // The click would go to what the hold has opened, and close it.
    if (isHeld) event.preventDefault()
    isHeld = false
  })
  element.addEventListener('contextmenu', (event) => {
    stopWaiting()
    if (isHeld || hold(event.target)) event.preventDefault()
  })
}
