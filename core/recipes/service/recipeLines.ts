import type { ComposedRecipe } from '../records/composeRecipe'
import type { ChangeTarget, RecipeLine } from '../records/recordContents'

export type LineTarget = Extract<ChangeTarget, { id: string }>

type Lines = Pick<ComposedRecipe, 'ingredients' | 'steps' | 'equipment'>

export function linesOf(recipe: Lines, type: LineTarget['type']): RecipeLine[] {
  return { ingredient: recipe.ingredients, step: recipe.steps, equipment: recipe.equipment }[type]
}

export function lineWording(line: RecipeLine): string {
  return 'amount' in line ? `${line.amount.text} ${line.text}`.trim() : line.text
}
