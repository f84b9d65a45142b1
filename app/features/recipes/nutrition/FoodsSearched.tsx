import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { useFoundFoods } from './useFoundFoods'

/** The progress of matching the ingredients to foods. */
export function FoodsSearched({ lookup }: { lookup: ReturnType<typeof useFoundFoods> }) {
  const { secondary } = useTheme().color
  const { status, improvable, isOnline, findAgain } = lookup
  const canFindMore = status === 'failed' || (status === 'done' && improvable > 0)
  if (status === 'done' && !canFindMore) return null
  return (
    <View style={styles.line}>
      {status !== 'done' && (
        <AppText type="callout" color={secondary} aria-live="polite">
          {LINES[status]}
        </AppText>
      )}
      {canFindMore && isOnline && (
        <TextButton
          label={status === 'failed' ? RECIPE_WORDING.tryAgain : 'Look up missing foods again'}
          inset={false}
          onPress={findAgain}
          testID="nutrition-find-again"
        />
      )}
    </View>
  )
}

const LINES = {
  looking: 'Looking up the ingredients',
  offline: 'Connect to the internet to look up the ingredients',
  failed: 'Couldn’t look up the ingredients',
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.s3,
    marginHorizontal: layout.gutter,
    marginBottom: space.s3,
  },
})
