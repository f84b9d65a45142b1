import { RecipeMadeLabel } from '@fendles/app/parts/recipes/RecipeMadeLabel'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { RecipeOnCard } from './recipeRow'

export function RecipeCardLine({ row: { isMade, line } }: { row: RecipeOnCard }) {
  const { secondary } = useTheme().color
  if (!isMade && line === null) return null
  return (
    <AppText type="footnote" color={secondary}>
      {isMade && <RecipeMadeLabel />}
      {isMade && line !== null && ' · '}
      {line}
    </AppText>
  )
}
