/** On the element around a page. What was on one page isn't sought on the next. */
export const PAGE = 'data-page'

/** Where in the window a control was as it had the focus. It may vanish. */
const spots = new WeakMap<Element, DOMRect>()

/** What has the focus and all that lies around it on its page, the closest first. */
export function focusedPlace(): Element[] {
  const place: Element[] = []
  let part = document.activeElement
  if (part) spots.set(part, part.getBoundingClientRect())
  while (part && part !== document.body && !place.at(-1)?.hasAttribute(PAGE)) {
    place.push(part)
    part = part.parentElement
  }
  return place
}

/** No fields, which would bring up the phone's keyboard. */
const CONTROL = 'a[href], button:enabled, [tabindex="0"]:not(input, textarea)'

/**
 * Gives the focus back to what had it. Where that has gone, it goes to the same control drawn anew, or to
 * what stands closest to where it was.
 */
export function returnFocus(place: readonly Element[], options: FocusOptions = {}): void {
  const [last] = place
  if (!last) return
  const name = nameOf(last)
  for (const part of place.filter(isInView)) {
    const controls = [...part.querySelectorAll(CONTROL)].filter(isInView)
    const drawnAnew = controls.filter((control) => name && nameOf(control) === name)
    const target = canHaveFocus(part)
      ? part
      : closestTo(last, drawnAnew.length > 0 ? drawnAnew : controls)
    if (!(target instanceof HTMLElement)) continue
    target.focus({ preventScroll: true, ...options })
    return
  }
}

function closestTo(last: Element, controls: readonly Element[]): Element | undefined {
  const spot = spots.get(last)
  if (!spot) return controls[0]
  const distances = controls.map((control) => {
    const { x, y } = control.getBoundingClientRect()
    return Math.hypot(x - spot.x, y - spot.y)
  })
  return controls[distances.indexOf(Math.min(...distances))]
}

const nameOf = (part: Element) =>
  part.getAttribute('data-testid') ?? part.getAttribute('aria-label')

const canHaveFocus = (part: Element) => part instanceof HTMLElement && part.tabIndex >= 0

/** Lists give the element of a row that went to another one, maybe far below. */
function isInView(part: Element): boolean {
  const { top, bottom } = part.getBoundingClientRect()
  return part.isConnected && bottom > 0 && top < window.innerHeight
}
