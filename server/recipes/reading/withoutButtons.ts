import type { FoundIngredient } from './foundRecipe'

const MIN_BUTTONS = 4

/** "Add to list", behind every ingredient */
const BUTTON = /^(?:\p{Lu}|add|buy|shop)/u

/** Four spices can all end in "powder", which is no button. */
export function withoutButtons(lines: FoundIngredient[]): FoundIngredient[] {
  const all = lines.map(({ text }) => text.split(' '))
  const [first = []] = all
  let end = 0
  const isShared = () =>
    all.every((words) => words.length > end + 1 && words.at(-1 - end) === first.at(-1 - end))
  while (lines.length >= MIN_BUTTONS && isShared()) end++
  while (end > 0 && !BUTTON.test(first.at(-end) ?? '')) end--
  return end === 0
    ? lines
    : lines.map((line, at) => ({ ...line, text: (all[at] ?? []).slice(0, -end).join(' ') }))
}
