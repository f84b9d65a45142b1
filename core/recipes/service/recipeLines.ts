import type { RecipeShown } from '../records/composeRecipe'
import type { ChangeTarget, RecipeLine } from '../records/recordContents'

/** A change of one line of a recipe. */
export type LineTarget = Extract<ChangeTarget, { id: string }>

type Lines = Pick<RecipeShown, 'ingredients' | 'steps' | 'equipment'>

/** The lines of a recipe that are of one type. */
export function linesOf(recipe: Lines, type: LineTarget['type']): RecipeLine[] {
  return { ingredient: recipe.ingredients, step: recipe.steps, equipment: recipe.equipment }[type]
}

/** A line as people know it: "2 cups flour". */
export function lineWording(line: RecipeLine): string {
  return 'amount' in line ? `${line.amount.text} ${line.text}`.trim() : line.text
}
