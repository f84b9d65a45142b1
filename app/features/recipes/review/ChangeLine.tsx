import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { RecoveryRow } from './recoveryRows'

export function ChangeLine({ row }: { row: RecoveryRow }) {
  const theme = useTheme()
  const { secondary, hairlineOnCard } = theme.color
  const { key, label, before, after, isRemoved } = row
  const change = [before, after].filter((text) => text !== null).join(' → ')
  return (
    <View
      accessible
      aria-label={change ? `${label}, ${change}` : label}
      testID={`recovery-row-${key}`}
      style={styles.row}
    >
      <AppText type={RECIPE_TYPE.ingredient} style={styles.label}>
        {label}
      </AppText>
      {change !== '' && (
        <AppText type="subhead" color={secondary} style={isRemoved && styles.removed}>
          {before}
          {before && after && ' → '}
          {after && <AppText style={{ color: recipePaint(theme).amount }}>{after}</AppText>}
        </AppText>
      )}
      <RowSeparator color={hairlineOnCard} left={layout.gutter} right={layout.gutter} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  label: { flexGrow: 1 },
  removed: { textDecorationLine: 'line-through' },
})
