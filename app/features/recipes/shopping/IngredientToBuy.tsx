import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { TICK_BOX, TickBox } from '@fendles/app/parts/shopping/TickBox'
import { NOT_SCALED } from '@fendles/core/recipes/amounts/scaleAmountsInText'
import type { IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, ringInside, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = { row: IngredientRow; isTicked: boolean; isLast: boolean; onToggle(): void }

export function IngredientToBuy({ row, isTicked, isLast, onToggle }: Props) {
  const { hairlineOnCard } = useTheme().color
  const { key, amount } = row
  const name = row.isFixed ? `${row.name}, ${NOT_SCALED}` : row.name
  return (
    <PlainPressable
      target="still"
      haptic="chipToggle"
      role="checkbox"
      aria-checked={isTicked}
      aria-label={`${amount} ${name}`.trim()}
      onPress={onToggle}
      testID={`add-to-list-line-${key}`}
      style={styles.row}
    >
      <TickBox isTicked={isTicked} subject={key} />
      <AppText type={RECIPE_TYPE.ingredient} style={[styles.text, !isTicked && styles.unticked]}>
        {amount !== '' && <AppText type={RECIPE_TYPE.amount}>{`${amount} `}</AppText>}
        {name}
      </AppText>
      {!isLast && (
        <RowSeparator color={hairlineOnCard} left={layout.gutter + TICK_BOX + space.s3} right={0} />
      )}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    minHeight: layout.rowDense,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
    ...ringInside,
  },
  text: { flex: 1 },
  unticked: { opacity: 0.6 },
})
