import { count, numberWording } from '@fendles/core/wording/count'
import { View } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { fendleMark } from '../theme/fendleMark'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import type { PickerRow } from './fendleFilterRows'
import { TreeCaret } from './TreeCaret'
import { TreeLead } from './TreeLead'
import { usePickerRowStyles } from './usePickerRowStyles'

const SUFFIX_SEPARATOR = ' · '

type Props = {
  row: PickerRow
  /** What the row's number counts: "note". */
  noun: string
  /** Whether several rows can be selected. */
  many?: boolean
  onPress(): void
  onToggle(): void
  testID: string
}

export function FendleFilterRow({ row, noun, many = false, ...props }: Props) {
  const { onPress, onToggle, testID } = props
  const rowStyles = usePickerRowStyles()
  const theme = useTheme()
  const { color } = theme
  const { name, selected, parentName, about } = row
  const suffix = parentName ?? about
  const squarePaint =
    row.squareColor === null
      ? { borderWidth: 1, borderColor: color.tertiary }
      : { backgroundColor: fendleMark(theme, row.squareColor) }
  return (
    <View>
      <PlainPressable
        target="row"
        role={many ? 'checkbox' : 'radio'}
        aria-checked={selected}
        aria-label={[name, parentName ? `in ${parentName}` : about, count(row.count, noun)]
          .filter(Boolean)
          .join(', ')}
        testID={testID}
        onPress={onPress}
        style={rowStyles.row}
      >
        {selected && <View style={rowStyles.selectedFill} />}
        <View style={rowStyles.content}>
          <TreeLead depth={row.depth} square={squarePaint} />
          <AppText numberOfLines={3} style={rowStyles.name}>
            {name}
            {suffix && (
              <AppText style={{ color: color.tertiary }}>{SUFFIX_SEPARATOR + suffix}</AppText>
            )}
          </AppText>
          <AppText style={[rowStyles.count, selected && rowStyles.countOnTint]}>
            {numberWording(row.count)}
          </AppText>
        </View>
      </PlainPressable>
      {row.hasChildren && <TreeCaret {...row} onToggle={onToggle} />}
    </View>
  )
}
