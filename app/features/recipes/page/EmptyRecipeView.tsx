import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { EmptyRecipe } from './emptyRecipe'
import { MissingPart } from './MissingPart'

type Props = {
  empty: EmptyRecipe
  onReadAgain(): void
  onTypeIn(): void
}

export function EmptyRecipeView({ empty, onReadAgain, onTypeIn }: Props) {
  if (empty.kind === 'reading') return <BeingRead line={empty.line} />
  return (
    <View style={[documentStyles.margins, documentStyles.band]}>
      <MissingPart
        text={empty.line}
        onTryAgain={empty.canTryAgain ? onReadAgain : null}
        onTypeIn={onTypeIn}
        testID="recipe-unread"
      />
    </View>
  )
}

function BeingRead({ line }: { line: string }) {
  const breath = useSkeletonBreath()
  return (
    <View testID="recipe-being-read" style={[documentStyles.margins, styles.beingRead]}>
      <AppText type={RECIPE_TYPE.stateLine} color={useTheme().color.secondary} aria-live="polite">
        {line}
      </AppText>
      <SkeletonRows
        breath={breath}
        rows={6}
        geometry={ROWS}
        titleWidths={['58%', '42%', '66%', '50%']}
        accessibilityLabel={line}
      />
    </View>
  )
}

const ROWS = {
  height: 52,
  gap: space.s3,
  paddingHorizontal: 0,
  titleFontSize: 17,
  leadSize: RECIPE_LAYOUT.ingredientArt,
}

const styles = StyleSheet.create({ beingRead: { marginTop: space.s6, gap: space.s3 } })
