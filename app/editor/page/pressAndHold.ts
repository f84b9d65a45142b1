/** As long as phones take it. */
const HOLD_MS = 500

/** Tells a press from a finger that stays, which some phones' web views don't tell of themselves. */
export function pressAndHold(
  element: HTMLElement,
  { press, hold }: { press(): void; hold(): void },
): void {
  let finger: 'up' | 'down' | 'held' = 'up'
  let holding: ReturnType<typeof setTimeout>
  const beginHold = () => {
    clearTimeout(holding)
    finger = 'held'
    hold()
  }
  const endHold = () => {
    clearTimeout(holding)
    if (finger === 'down') finger = 'up'
  }

  element.addEventListener('pointerdown', ({ pointerType }) => {
    const isFinger = pointerType === 'touch'
    finger = isFinger ? 'down' : 'up'
    if (isFinger) holding = setTimeout(beginHold, HOLD_MS)
  })
  element.addEventListener('pointerup', endHold)
  // The page scrolls instead.
  element.addEventListener('pointercancel', endHold)
  element.addEventListener('contextmenu', (event) => {
    event.preventDefault()
    if (finger === 'down') beginHold()
    else if (finger === 'up') hold()
  })
  element.addEventListener('click', () => {
    // Some send a click after the hold.
    if (finger !== 'held') press()
    finger = 'up'
  })
}
