import type { GroupRow, IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'

/**
 * A heading, an ingredient, or a "rest": all ingredients below one heading that have no amount,
 * such as salt and pepper.
 */
export type IngredientEntry =
  | GroupRow
  | { kind: 'row'; key: string; row: IngredientRow }
  | { kind: 'rest'; key: string; rows: [IngredientRow, ...IngredientRow[]] }

export function ingredientEntries(rows: readonly (GroupRow | IngredientRow)[]): IngredientEntry[] {
  const entries: IngredientEntry[] = []
  let withoutAmount: IngredientRow[] = []
  const endGroup = () => {
    const [first, ...others] = withoutAmount
    if (first) entries.push({ kind: 'rest', key: `rest:${first.key}`, rows: [first, ...others] })
    withoutAmount = []
  }
  for (const row of rows) {
    if (row.kind === 'group') {
      endGroup()
      entries.push(row)
    } else if (row.amount.trim() === '') withoutAmount.push(row)
    else entries.push({ kind: 'row', key: row.key, row })
  }
  endGroup()
  return entries
}
