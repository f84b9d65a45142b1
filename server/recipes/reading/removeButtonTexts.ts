import type { FoundIngredient } from './foundRecipe'

const MIN_BUTTONS = 4

const BUTTON_START = /^(?:\p{Lu}|add|buy|shop)/u

/**
 * Removes the text of a button, such as "Add to list", if it follows every ingredient. Keeps other
 * words that all lines end with, such as "powder" after four spices.
 */
export function removeButtonTexts(lines: FoundIngredient[]): FoundIngredient[] {
  const all = lines.map(({ text }) => text.split(' '))
  const [first = []] = all
  let end = 0
  const isShared = () =>
    all.every((words) => words.length > end + 1 && words.at(-1 - end) === first.at(-1 - end))
  while (lines.length >= MIN_BUTTONS && isShared()) end++
  while (end > 0 && !BUTTON_START.test(first.at(-end) ?? '')) end--
  return end === 0
    ? lines
    : lines.map((line, index) => ({ ...line, text: (all[index] ?? []).slice(0, -end).join(' ') }))
}
