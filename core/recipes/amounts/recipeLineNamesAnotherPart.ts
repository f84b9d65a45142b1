import type { IngredientLine } from '../records/recordContents'

type Line = Pick<IngredientLine, 'text' | 'amount' | 'group'>

/** Whether a line such as "the dough" refers to another part of the recipe instead of a food. */
export function recipeLineNamesAnotherPart(lines: readonly Line[], line: Line): boolean {
  const { expression, value, upperValue, unit, text } = line.amount
  const hasAmount =
    expression || value !== null || upperValue !== null || unit || text.trim() !== ''
  const name = nameOfPart(line.text)
  if (hasAmount || name === '') return false
  return lines.some(
    ({ group }) => group !== null && group !== line.group && nameOfPart(group) === name,
  )
}

function nameOfPart(text: string): string {
  return text
    .toLowerCase()
    .replace(/\b(?:recipe|for the|the)\b/g, ' ')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()
}
