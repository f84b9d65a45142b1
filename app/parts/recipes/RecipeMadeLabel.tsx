import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { RECIPE_WORDING } from './recipeWording'

export function RecipeMadeLabel() {
  const { accent } = useTheme().color
  return (
    <AppText>
      <AppText color={accent}>{RECIPE_WORDING.tick}</AppText> {RECIPE_WORDING.madeWord}
    </AppText>
  )
}
