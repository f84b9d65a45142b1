/** As long as phones take it. */
const HOLD_MS = 500

/** Tells a press from a finger that stays, which some phones' web views don't tell of themselves. */
export function pressAndHold(
  element: HTMLElement,
  { press, hold }: { press(): void; hold(): void },
): void {
  let isHeld = false
  let holding: ReturnType<typeof setTimeout> | undefined
  const stopWaiting = () => clearTimeout(holding)

  element.addEventListener('click', press)
  element.addEventListener('pointerdown', ({ pointerType }) => {
    if (pointerType !== 'touch') return
    holding = setTimeout(() => {
      isHeld = true
      hold()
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
    event.preventDefault()
    stopWaiting()
    if (!isHeld) hold()
  })
}
