import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'

/** What the source says besides: how it keeps, what goes with it. */
export function RecipeNotes({ notes }: { notes: readonly string[] }) {
  return notes.map((note) => (
    <AppText key={note} type={RECIPE_TYPE.stepText}>
      {note}
    </AppText>
  ))
}
