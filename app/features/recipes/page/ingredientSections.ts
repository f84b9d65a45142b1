import type { GroupRow, IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'

/** The ingredients as grouped on the page. In each section, those without an amount come last, in one row. */
export type IngredientSection =
  | GroupRow
  | { kind: 'row'; key: string; row: IngredientRow }
  | { kind: 'rest'; key: string; rows: [IngredientRow, ...IngredientRow[]] }

export function ingredientSections(
  rows: readonly (GroupRow | IngredientRow)[],
): IngredientSection[] {
  const sections: IngredientSection[] = []
  let rest: IngredientRow[] = []
  const endPart = () => {
    const [first, ...others] = rest
    if (first) sections.push({ kind: 'rest', key: `rest:${first.key}`, rows: [first, ...others] })
    rest = []
  }
  for (const row of rows) {
    if (row.kind === 'group') {
      endPart()
      sections.push(row)
    } else if (row.amount.trim() === '') rest.push(row)
    else sections.push({ kind: 'row', key: row.key, row })
  }
  endPart()
  return sections
}
