/** Marks the element around a page. The focus is never restored to another page. */
export const PAGE = 'data-page'

/** Sent to an iframe that gets the focus back, because browsers don't focus anything inside it themselves. */
export const FOCUS_RETURNED = 'focus-returned'

/** The position of each control when it last had the focus, in case it disappears. */
const spots = new WeakMap<Element, DOMRect>()

/** The focused element and its ancestors within the page, innermost first. */
export function focusedPath(): Element[] {
  const path: Element[] = []
  let part = document.activeElement
  if (part) spots.set(part, part.getBoundingClientRect())
  while (part && part !== document.body && !path.at(-1)?.hasAttribute(PAGE)) {
    path.push(part)
    part = part.parentElement
  }
  return path
}

/** Excludes text fields, because they would open the phone's keyboard. */
const CONTROL = 'a[href], button:enabled, [tabindex="0"]:not(input, textarea)'

/**
 * Restores the focus to the first element of `path`, as returned by `focusedPath`. If that element is gone, focuses the
 * same control if it was rendered again, or else the one closest to the old position.
 */
export function returnFocus(path: readonly Element[], options: FocusOptions = {}): void {
  const [last] = path
  if (!last) return
  const name = nameOf(last)
  for (const part of path.filter(isInView)) {
    const controls = [...part.querySelectorAll(CONTROL)].filter(isInView)
    const renderedAgain = controls.filter((control) => name && nameOf(control) === name)
    const target = canHaveFocus(part)
      ? part
      : closestTo(last, renderedAgain.length > 0 ? renderedAgain : controls)
    if (!(target instanceof HTMLElement)) continue
    target.focus({ preventScroll: true, ...options })
    if (target instanceof HTMLIFrameElement) target.contentWindow?.postMessage(FOCUS_RETURNED, '*')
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

/** `returnFocus` skips elements out of view, because a list may have reused them for other rows. */
function isInView(part: Element): boolean {
  const { top, bottom } = part.getBoundingClientRect()
  return part.isConnected && bottom > 0 && top < window.innerHeight
}
