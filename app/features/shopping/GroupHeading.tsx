import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { RECIPE_TYPE } from '../../parts/recipes/recipeType'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'
import type { LineGroup } from './shoppingView'

type Props = { group: Pick<LineGroup, 'kind' | 'title'>; onTryAgain(): void }

export function GroupHeading({ group: { kind, title }, onTryAgain }: Props) {
  const { accent, secondary } = useTheme().color
  return (
    <View style={styles.row}>
      <AppText
        type={RECIPE_TYPE.group}
        color={secondary}
        role="heading"
        aria-level={2}
        testID={`shopping-heading-${kind}`}
        style={styles.title}
      >
        {title}
      </AppText>
      {kind === 'failed' && (
        <PlainPressable target="chip" onPress={onTryAgain} testID="shopping-try-again">
          <AppText type={RECIPE_TYPE.change} color={accent}>
            {SHOPPING_WORDING.tryAgain}
          </AppText>
        </PlainPressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'baseline',
    gap: space.s3,
    paddingTop: space.s6,
    paddingBottom: space.s1,
  },
  title: { flex: 1 },
})
