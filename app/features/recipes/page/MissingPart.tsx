import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  text: string
  /** Null if another try wouldn't change anything. */
  onTryAgain: (() => void) | null
  onTypeIn(): void
  testID?: string
}

export function MissingPart({ text, onTryAgain, onTypeIn, testID = 'recipe-missing' }: Props) {
  return (
    <View testID={testID} style={styles.part}>
      <AppText type={RECIPE_TYPE.stateLine} aria-live="polite">
        {text}
      </AppText>
      <View style={styles.buttons}>
        {onTryAgain && (
          <ActionPill
            accent
            label={RECIPE_WORDING.tryAgain}
            onPress={onTryAgain}
            testID="recipe-try-again"
          />
        )}
        <ActionPill
          accent={!onTryAgain}
          label={RECIPE_WORDING.typeItIn}
          onPress={onTypeIn}
          testID="recipe-type-it-in"
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  part: { gap: space.s3 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
