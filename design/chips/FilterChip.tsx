import { StyleSheet, View } from 'react-native'
import { SlidersGlyph } from '../glyphs/sizedGlyphs'
import { useTheme } from '../theme/useTheme'
import { ChipBase } from './ChipBase'
import { ChipLabel } from './ChipLabel'
import { chip } from './chipGeometry'

type Props = {
  onPress(): void
  iconOnly?: boolean
  active?: boolean
  appliedCount?: number
  testID?: string
}

export function FilterChip(props: Props) {
  const { onPress, iconOnly = false, active = false, appliedCount = 0, testID } = props
  const { color } = useTheme()
  const selected = iconOnly && active
  return (
    <ChipBase
      onPress={onPress}
      haptic={null}
      fill={selected ? color.accentSoft : undefined}
      selected={selected}
      accessibilityLabel={spokenLabel(appliedCount, selected)}
      testID={testID}
    >
      <SlidersGlyph color={selected ? color.ink : color.secondary} />
      {!iconOnly && (
        <View style={styles.label}>
          <ChipLabel color={color.secondary}>
            {appliedCount > 0 ? `Filter (${appliedCount})` : 'Filter'}
          </ChipLabel>
        </View>
      )}
    </ChipBase>
  )
}

function spokenLabel(appliedCount: number, selected: boolean): string {
  if (appliedCount > 0) return `Open filters, ${appliedCount} applied`
  return selected ? 'Open filters, a filter is on' : 'Open filters'
}

const styles = StyleSheet.create({ label: { marginLeft: chip.slidersGap } })
