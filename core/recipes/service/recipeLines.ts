import type { ComposedRecipe } from '../records/composeRecipe'
import type { ChangeTarget, RecipeLine } from '../records/recordContents'
import { withStepTime } from '../shown/recipeText'

export type LineTarget = Extract<ChangeTarget, { id: string }>

type Lines = Pick<ComposedRecipe, 'ingredients' | 'steps' | 'equipment'>

export function linesOf(recipe: Lines, type: LineTarget['type']): RecipeLine[] {
  return { ingredient: recipe.ingredients, step: recipe.steps, equipment: recipe.equipment }[type]
}

export function lineWording(line: RecipeLine): string {
  // Only steps have `equipmentIds`, and only ingredients an `amount`.
  if ('equipmentIds' in line) return withStepTime(line.text, line.durationSeconds)
  const words = 'amount' in line ? `${line.amount.text} ${line.text}`.trim() : line.text
  const detail = 'amount' in line ? line.preparation : line.size
  return detail ? `${words}, ${detail}` : words
}
