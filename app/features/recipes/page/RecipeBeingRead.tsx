import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

const ROWS = { height: 52, gap: space.s3, paddingHorizontal: 0, titleFontSize: 17 }

export function RecipeBeingRead({ line }: { line: string }) {
  const breath = useSkeletonBreath()
  return (
    <View testID="recipe-being-read" style={[documentStyles.margins, styles.block]}>
      <AppText type={RECIPE_TYPE.stateLine} color={useTheme().color.secondary} aria-live="polite">
        {line}
      </AppText>
      <SkeletonRows
        breath={breath}
        rows={6}
        geometry={{ ...ROWS, leadSize: RECIPE_LAYOUT.ingredientArt }}
        titleWidths={['58%', '42%', '66%', '50%']}
        accessibilityLabel={line}
      />
    </View>
  )
}

const styles = StyleSheet.create({ block: { marginTop: space.s6, gap: space.s3 } })
