import { RecipeMadeWords } from '@fendles/app/parts/recipes/RecipeMadeWords'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { RecipeRow } from './recipeRow'

export function RecipeLine({ row: { isMade, line } }: { row: RecipeRow }) {
  const { secondary } = useTheme().color
  if (!isMade && line === null) return null
  return (
    <AppText type="footnote" color={secondary}>
      {isMade && <RecipeMadeWords />}
      {isMade && line !== null && ' · '}
      {line}
    </AppText>
  )
}
