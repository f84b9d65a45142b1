import type { NestedList } from './document'

/**
 * Whether the numbers of a list just count its items. Otherwise they have a meaning, as in "24. Dezember", and are
 * kept as written.
 */
export function isPlainNumbering(numbers: readonly number[]): boolean {
  const [first = 1] = numbers
  if (first > 1) return false
  return (
    numbers.every((number, index) => number === first + index) ||
    numbers.every((number) => number === first)
  )
}

export function shownNumbers(written: readonly number[]): readonly number[] {
  const [first = 1] = written
  return isPlainNumbering(written) ? written.map((_, index) => first + index) : written
}

/** Null in a bulleted list. */
export function itemNumber({ ordered, start, items }: NestedList, index: number): number | null {
  return ordered ? (items[index]?.number ?? start + index) : null
}

/**
 * Whether the numbers belong to the text, as in "24. Dezember". If a list has only one item, its
 * number always belongs to the text, unless the item is empty or contains another list.
 */
export function isNumberPartOfText(list: NestedList): boolean {
  const numbers = list.items.flatMap((_, index) => itemNumber(list, index) ?? [])
  const [first] = list.items
  const isLine = first !== undefined && first.children.length > 0 && first.sublists.length === 0
  return (numbers.length === 1 && isLine) || !isPlainNumbering(numbers)
}
