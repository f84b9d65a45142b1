import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'

/** Further notes from the source, such as how to store the dish or what to serve with it. */
export function RecipeNotes({ notes }: { notes: readonly string[] }) {
  return notes.map((note) => (
    <AppText key={note} type={RECIPE_TYPE.stepText}>
      {note}
    </AppText>
  ))
}
