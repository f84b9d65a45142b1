import { LinkRow } from '@fendles/app/parts/documents/LinkRow'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'

type Props = { recipe: ReadyRecipe; onPress(): void }

export function NutritionRow({ recipe, onPress }: Props) {
  // Unmeasured seasonings, such as a pinch of salt, are "slight": they hardly change the estimate.
  const missing = nutritionOf(recipe).leftOut.filter(({ isSlight }) => !isSlight).length
  return (
    <LinkRow
      title="Nutrition"
      meta={missing > 0 ? `${missing} missing` : null}
      onPress={onPress}
      testID="recipe-nutrition"
    />
  )
}
