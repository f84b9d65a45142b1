import { LISTS } from './drawnElements'

/**
 * Moves nested items into the item above them. Some programs write each level of a list as a list of its own, and state
 * the level in an attribute or class, as in `aria-level="2"` or `class="indent-1"`. Others put a list directly into
 * another list, or into an item without words.
 */
export function nestItems(page: Document): void {
  for (const item of page.querySelectorAll('li')) {
    if (containsOnlyLists(item)) item.replaceWith(...item.childNodes)
  }
  const levels = new Map<Element, number>()
  for (const item of page.querySelectorAll('li')) levels.set(item, levelOf(item))
  // Only one range for all items, because every change to the page updates all ranges.
  const between = page.createRange()
  let above: Element | null = null
  for (const part of page.querySelectorAll('li,img,hr,td')) {
    const level = levels.get(part)
    if (level === undefined) {
      // An item below a picture or in another cell stays there.
      if (!above?.contains(part)) above = null
      continue
    }
    if (above && level > countAround(part, 'li')) {
      between.setStartAfter(above)
      between.setEndBefore(part)
      let parent: Element | null = between.toString().trim() === '' ? above : null
      while (parent && (levels.get(parent) ?? 0) >= level) parent = itemAround(parent)
      if (parent && !parent.contains(part)) moveInto(parent, part)
    }
    above = part
  }
}

function containsOnlyLists(item: Element): boolean {
  return (
    item.childElementCount > 0 &&
    [...item.childNodes].every((child) =>
      child instanceof Element ? child.matches(LISTS) : child.textContent?.trim() === '',
    )
  )
}

/** Classes and ids with "level" are also used for courses or headings, for example. */
const LEVEL_IN_TAG = /(level=|indent[-=]?)"?(\d)/i

/** 0 for items of the outermost list. */
function levelOf(item: Element): number {
  const depth = countAround(item, LISTS) - 1
  const tags = [item, item.parentElement].map((element) => element?.cloneNode() as Element)
  const [, name, number] = LEVEL_IN_TAG.exec(tags.map(({ outerHTML }) => outerHTML).join()) ?? []
  const stated = Number(number ?? 0) - (name === 'level=' ? 1 : 0)
  return Math.max(depth, stated)
}

function countAround(element: Element, selector: string): number {
  const around = element.parentElement?.closest(selector)
  return around ? 1 + countAround(around, selector) : 0
}

const itemAround = (element: Element) => element.parentElement?.closest('li') ?? null

function moveInto(parent: Element, item: Element): void {
  const list = item.parentElement
  const last = parent.lastElementChild
  if (last?.matches(LISTS) && last.localName === list?.localName) last.append(item)
  else if (list) {
    const nested = list.cloneNode() as Element
    nested.removeAttribute('start')
    nested.append(item)
    parent.append(nested)
  }
}
