import { numberWording } from '@fendles/core/wording/count'
import { ChipBase } from '@fendles/design/chips/ChipBase'
import { ChipLabel } from '@fendles/design/chips/ChipLabel'
import { chip } from '@fendles/design/chips/chipGeometry'
import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

type Props = {
  label: string
  count?: number
  picked?: boolean
  /** The chip opens a list of values instead of selecting one. */
  isDoor?: boolean
  onPress(): void
  onClear?(): void
  testID?: string
}

export function PickChip({ label, count, picked = false, isDoor = false, ...props }: Props) {
  const { onPress, onClear, testID } = props
  const { color } = useTheme()
  const textColor = picked ? color.ink : color.secondary
  const total = count === undefined ? null : numberWording(count)
  const counted = total === null ? label : `${label}, ${total}`
  return (
    <ChipBase
      onPress={onPress}
      fill={picked ? color.accentSoft : undefined}
      selected={picked}
      accessibilityLabel={isDoor ? `Filter by ${label.toLowerCase()}` : `Filter: ${counted}`}
      clear={onClear && { onPress: onClear, label: `Clear filter ${label}`, color: textColor }}
      testID={testID}
    >
      <ChipLabel color={textColor}>{total === null ? label : `${label} ${total}`}</ChipLabel>
      {isDoor && (
        <View style={styles.caret}>
          <CaretDownIcon color={color.secondary} size={chip.caretSize} />
        </View>
      )}
    </ChipBase>
  )
}

const styles = StyleSheet.create({ caret: { marginLeft: chip.caretGap } })
