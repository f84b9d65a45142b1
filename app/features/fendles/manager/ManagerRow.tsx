import { FendleLead } from '@fendles/app/parts/fendles/FendleLead'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import type { FendleRow } from '@fendles/core/fendles/fendleRows'
import { count, numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { TreeCaret } from '@fendles/design/pickers/TreeCaret'
import { usePickerRowStyles } from '@fendles/design/pickers/usePickerRowStyles'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  row: FendleRow<Fendle>
  /** Null until the notes have been counted. */
  noteCount: number | null
  onPress(): void
  onToggleOpen(): void
  /**
   * Called by a screen reader action. `FendleEditor` can also move the fendle, but takes much longer to reach with a
   * screen reader.
   */
  onMove(direction: 'up' | 'down'): void
}

export function ManagerRow({ row, noteCount, onPress, onToggleOpen, onMove }: Props) {
  const { fendle, depth, hasChildren, isOpen } = row
  const { name, icon } = fendle
  const rowStyles = usePickerRowStyles()
  const { hairline } = useTheme().color
  return (
    <View testID="manager-row" style={styles.row}>
      <PlainPressable
        target="row"
        aria-label={noteCount === null ? name : `${name}, ${count(noteCount, 'note')}`}
        accessibilityActions={MOVES}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          onMove(actionName === 'decrement' ? 'up' : 'down')
        }
        onPress={onPress}
        style={rowStyles.row}
      >
        <View style={rowStyles.content}>
          <FendleLead fendleId={fendle.id} depth={depth} />
          <AppText numberOfLines={2} style={rowStyles.name}>
            {icon ? `${icon} ${name}` : name}
          </AppText>
          <AppText style={rowStyles.count}>
            {noteCount !== null && numberWording(noteCount)}
          </AppText>
        </View>
      </PlainPressable>
      {hasChildren && (
        <TreeCaret name={name} depth={depth} expanded={isOpen} onToggle={onToggleOpen} />
      )}
      <RowSeparator color={hairline} />
    </View>
  )
}

const MOVES = [
  { name: 'decrement', label: 'Move up' },
  { name: 'increment', label: 'Move down' },
]

// Rows already include the screen's margins.
const styles = StyleSheet.create({ row: { marginHorizontal: -layout.gutter } })
