import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, ringInside, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { RECIPE_TYPE } from '../../parts/recipes/recipeType'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'
import { TICK_BOX, TickBox } from '../../parts/shopping/TickBox'
import type { LineToBuy } from './shoppingView'

type Props = { line: LineToBuy; isLast: boolean; onTick(): void; onOpen(): void }

/** The checkbox is as high as the row and extends to the edge of the screen, so that a thumb can reach it. */
export function LineRow({ line, isLast, onTick, onOpen }: Props) {
  const { color } = useTheme()
  const { id, name, amount, isTicked, isAbout } = line
  const about = isAbout ? `${SHOPPING_WORDING.about} ` : ''
  return (
    <View testID={`shopping-line-${id}`} style={styles.row}>
      <PlainPressable
        target="still"
        haptic="chipToggle"
        role="checkbox"
        aria-checked={isTicked}
        aria-label={name}
        onPress={onTick}
        testID={`shopping-tick-${id}`}
        style={styles.tick}
      >
        <TickBox isTicked={isTicked} subject={id} />
      </PlainPressable>
      <PlainPressable
        target="row"
        aria-label={amount === null ? name : `${name}, ${about}${amount}`}
        onPress={onOpen}
        testID={`shopping-open-${id}`}
        style={styles.body}
      >
        <AppText
          type={RECIPE_TYPE.ingredient}
          numberOfLines={2}
          style={[styles.name, isTicked && styles.bought]}
        >
          {name}
        </AppText>
        {amount !== null && (
          <AppText
            type={RECIPE_TYPE.amount}
            numberOfLines={2}
            style={[styles.amount, isTicked && styles.bought]}
          >
            {isAbout && (
              <AppText type={RECIPE_TYPE.ingredient} color={color.tertiary}>
                {about}
              </AppText>
            )}
            {amount}
          </AppText>
        )}
      </PlainPressable>
      {!isLast && <RowSeparator color={color.hairline} left={BESIDE_BOX} right={0} />}
    </View>
  )
}

const BESIDE_BOX = TICK_BOX + space.s3

const styles = StyleSheet.create({
  row: { flexDirection: 'row', minHeight: layout.rowMin },
  tick: {
    justifyContent: 'center',
    marginLeft: -layout.gutter,
    paddingLeft: layout.gutter,
    paddingRight: space.s3,
    ...ringInside,
  },
  body: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.s3,
    minHeight: size.button,
    paddingVertical: space.s2,
    // Leaves space for the keyboard focus ring around the text.
    marginHorizontal: -space.s2,
    paddingHorizontal: space.s2,
  },
  bought: { opacity: 0.6, textDecorationLine: 'line-through' },
  name: { flex: 1 },
  amount: { maxWidth: '45%', textAlign: 'right' },
})
