import { linkIngredientsAndTools } from '@fendles/core/recipes/amounts/stepLine'
import type {
  EquipmentLine,
  IngredientLine,
  StepLine,
} from '@fendles/core/recipes/records/recordContents'
import { activeRows, isEdited, type StepFormRow } from './editForm'
import { stepLineOf } from './formLines'

type Others = { ingredients: readonly IngredientLine[]; equipment: readonly EquipmentLine[] }

/**
 * Links edited steps to the ingredients and tools that their new text names. Links to renamed
 * ingredients are kept: if "leeks" became "onions", "Fry the leeks" still uses that ingredient.
 */
export function formSteps(all: readonly StepFormRow[], locale: string, others: Others): StepLine[] {
  const rows = activeRows(all)
  const steps = rows.map((row) => stepLineOf(row, locale))
  const named = linkIngredientsAndTools({ ...others, steps })
  const namedBefore = linkIngredientsAndTools({
    ...others,
    steps: rows.flatMap(({ base }) => base ?? []),
  })
  const usesIn = (lines: readonly StepLine[], { id }: StepFormRow) =>
    lines.find((line) => line.id === id)?.ingredientUses ?? []
  return steps.map((step, index) => {
    const row = rows[index]
    if (!row || (row.base && !isEdited(row, 'text'))) return step
    const uses = usesIn(named, row)
    const namedIds = new Set([...usesIn(namedBefore, row), ...uses].map((use) => use.ingredientId))
    const unnamed = row.base?.ingredientUses?.filter((use) => !namedIds.has(use.ingredientId))
    const equipmentIds = named[index]?.equipmentIds ?? []
    return { ...step, ingredientUses: [...(unnamed ?? []), ...uses], equipmentIds }
  })
}
