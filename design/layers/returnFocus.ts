/** On the element around a page. What was on one page isn't sought on the next. */
export const PAGE = 'data-page'

/** What has the focus and all that lies around it on its page, the closest first. */
export function focusedPlace(): Element[] {
  const place: Element[] = []
  let part = document.activeElement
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
 * the closest one around.
 */
export function returnFocus(place: readonly Element[], options: FocusOptions = {}): void {
  const name = place[0] && nameOf(place[0])
  for (const part of place.filter(isInView)) {
    const controls = [...part.querySelectorAll(CONTROL)].filter(isInView)
    const drawnAnew = controls.find((control) => name && nameOf(control) === name)
    const target = canHaveFocus(part) ? part : (drawnAnew ?? controls[0])
    if (!(target instanceof HTMLElement)) continue
    target.focus({ preventScroll: true, ...options })
    return
  }
}

const nameOf = (part: Element) =>
  part.getAttribute('data-testid') ?? part.getAttribute('aria-label')

const canHaveFocus = (part: Element) => part instanceof HTMLElement && part.tabIndex >= 0

/** Lists give the element of a row that went to another one, maybe far below. */
function isInView(part: Element): boolean {
  const { top, bottom } = part.getBoundingClientRect()
  return part.isConnected && bottom > 0 && top < window.innerHeight
}
