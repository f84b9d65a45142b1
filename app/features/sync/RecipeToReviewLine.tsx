import type { RecipeToReview } from '@fendles/client/recipes/review/recipesToReview'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openRecipe } from '../../parts/recipes/openRecipe'

type Props = { recipe: RecipeToReview; onDismiss(recipe: RecipeToReview): void }

export function RecipeToReviewLine({ recipe, onDismiss }: Props) {
  const { secondary, hairline } = useTheme().color
  const { recipeId, name, refused } = recipe
  const review = () => openRecipe(recipeId, refused > 0 ? 'recovery' : 'edit')
  return (
    <View style={styles.row}>
      <AppText type="subhead" numberOfLines={2}>
        {name === null ? 'Changes to a deleted recipe' : `Changes to “${name}” need review`}
      </AppText>
      <AppText type="footnote" color={secondary}>
        {name === null ? GONE : refused > 0 ? CLASHED : UNSAVED}
      </AppText>
      {name === null ? (
        <TextButton label="Dismiss" inset={false} onPress={() => onDismiss(recipe)} />
      ) : (
        <TextButton label="Review" inset={false} onPress={review} />
      )}
      <RowSeparator color={hairline} left={0} right={0} />
    </View>
  )
}

const CLASHED = 'The recipe was changed elsewhere before your changes could be saved.'
const UNSAVED = 'Your edits to the recipe couldn’t be saved yet.'
const GONE = 'These changes were never saved, and the recipe no longer exists.'

const styles = StyleSheet.create({ row: { gap: space.s1, paddingVertical: space.s3 } })
