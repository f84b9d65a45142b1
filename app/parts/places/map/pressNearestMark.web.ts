const MARK = '.leaflet-marker-icon [role="button"]'

/**
 * A marker's touch area is larger than the marker, so it can cover the marker next to it. This listener of the map's
 * clicks makes sure that the marker closest to the finger is pressed.
 */
export function pressNearestMark(event: MouseEvent): void {
  // Keys and screen readers press a marker without a position.
  if (event.detail === 0) return
  const { clientX, clientY } = event
  const distanceTo = (mark: HTMLElement) => {
    const { left, top, width, height } = mark.getBoundingClientRect()
    return Math.hypot(left + width / 2 - clientX, top + height / 2 - clientY)
  }
  const [pressed, ...covered] = new Set(
    document
      .elementsFromPoint(clientX, clientY)
      .flatMap((element) => element.closest<HTMLElement>(MARK) ?? []),
  )
  if (!pressed) return
  const nearest = covered.reduce(
    (best, mark) => (distanceTo(mark) < distanceTo(best) ? mark : best),
    pressed,
  )
  if (nearest === pressed) return
  event.stopPropagation()
  nearest.click()
}
