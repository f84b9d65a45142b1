import { kindOf } from './returnFocus'

/** A row with a checkbox, and the other checkboxes of its list, nearest first. */
export type RowToTick = {
  element: Element
  /** Names of checkboxes, because a row gets new elements when it moves to another part of its list. */
  name: string
  after: readonly string[]
  before: readonly string[]
}

const CHECKBOX = '[role=checkbox][data-testid]'

/** The row that contains `control`, or null if that isn't in a row with a checkbox. */
export function rowToTick(control: Element, page: Element): RowToTick | null {
  let element = control
  while (boxesIn(element).length === 0) {
    if (element === page || !element.parentElement) return null
    element = element.parentElement
  }
  const [box, ...others] = boxesIn(element)
  if (!box || others.length > 0) return null
  const list = boxesOf(page)
    .filter((other) => kindOf(other) === kindOf(box))
    .toSorted((a, b) => topOf(a) - topOf(b))
    .map(nameOf)
  const place = list.indexOf(nameOf(box))
  const [after, before] = [list.slice(place + 1), list.slice(0, place).reverse()]
  return { element, name: nameOf(box), after, before }
}

/**
 * The next open checkbox of the list, if the row was ticked and has moved away, or if it has disappeared. Undefined
 * while the row is in its place.
 */
export function nextToTick(row: RowToTick, page: Element): Element | undefined {
  const boxes = new Map(boxesOf(page).map((box) => [nameOf(box), box]))
  const shown = (names: readonly string[]) => names.flatMap((name) => boxes.get(name) ?? [])
  const after = shown(row.after)
  const box = boxes.get(row.name)
  const [follower] = after
  const isInPlace = box && !(isTicked(box) && follower && topOf(follower) < topOf(box))
  if (isInPlace) return undefined
  return [...after, ...shown(row.before)].find((other) => !isTicked(other))
}

/**
 * The next open checkbox if ticked rows come before it. After a tick, Tab skips those rows, so that the next press
 * doesn't untick one of them. `pressed` is the name of the control that was pressed last.
 */
export function openBeyondTicked(
  row: RowToTick,
  pressed: string | null,
  page: Element,
): Element | undefined {
  const boxes = boxesOf(page)
  const after = row.after.flatMap((name) => boxes.find((box) => nameOf(box) === name) ?? [])
  const hasJustTicked = boxes.some((box) => nameOf(box) === pressed && isTicked(box))
  const [follower] = after
  if (!hasJustTicked || !follower || !isTicked(follower)) return undefined
  return after.find((box) => !isTicked(box))
}

function boxesIn(part: Element): Element[] {
  return part.matches(CHECKBOX) ? [part] : [...part.querySelectorAll(CHECKBOX)]
}

/** Excludes the lists of other tabs, which are beside the visible one. */
const boxesOf = (page: Element) => boxesIn(page).filter((box) => !box.closest('[inert]'))

const nameOf = (box: Element) => box.getAttribute('data-testid') ?? ''
const isTicked = (box: Element) => box.getAttribute('aria-checked') === 'true'
const topOf = (part: Element) => part.getBoundingClientRect().top
