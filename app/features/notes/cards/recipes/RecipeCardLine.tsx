import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { RecipeOnCard } from './recipeRow'

export function RecipeCardLine({ row: { isMade, line } }: { row: RecipeOnCard }) {
  const { accent, secondary } = useTheme().color
  if (!isMade && line === null) return null
  return (
    <AppText type="footnote" color={secondary}>
      {isMade && (
        <>
          <AppText color={accent}>{RECIPE_WORDING.tick}</AppText> {RECIPE_WORDING.madeWord}
        </>
      )}
      {isMade && line !== null && ' · '}
      {line}
    </AppText>
  )
}
