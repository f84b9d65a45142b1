import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { CookHead } from './CookHead'

type Props = {
  /** Why cooking isn't possible. Null while the session is opening. */
  line: string | null
  onTryAgain?(): void
  onClose(): void
}

export function NotCooking({ line, onTryAgain, onClose }: Props) {
  const { tertiary } = useTheme().color
  return (
    <>
      {line !== null && <PageTitle title="Cooking" />}
      <CookHead onClose={onClose} />
      <View style={styles.middle}>
        {line === null ? (
          <ActivityIndicator color={tertiary} accessibilityLabel="Opening" />
        ) : (
          <AppText type={RECIPE_TYPE.stateLine} role="alert" style={styles.line}>
            {line}
          </AppText>
        )}
        {onTryAgain && <ActionPill label={RECIPE_WORDING.tryAgain} onPress={onTryAgain} />}
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  middle: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s4,
    padding: space.s8,
  },
  line: { textAlign: 'center' },
})
