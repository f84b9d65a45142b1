import { Pressable, StyleSheet, View } from 'react-native'
import { CaretDownIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import type { PickerRow } from './fendleFilterRows'
import {
  PICKER_ROW_HEIGHT,
  TREE_CARET_SIZE,
  TREE_CARET_SLOT,
  TREE_INDENT_PER_DEPTH,
  TREE_SQUARE_NAME_GAP,
  TREE_SQUARE_RADIUS,
  TREE_SQUARE_SIZE,
} from './pickerRowMetrics'
import { usePickerRowStyles } from './usePickerRowStyles'

const PARENT_SUFFIX_SEPARATOR = ' · '

type Props = {
  row: PickerRow
  countNoun: { one: string; many: string }
  onPress(): void
  /** Opens or closes the branch. */
  onToggle?(): void
  testID: string
}

export function FendleFilterRow({ row, countNoun, onPress, onToggle, testID }: Props) {
  const look = usePickerRowStyles()
  const { color } = useV2Theme()
  const { name, count, selected, parentName } = row
  const indent = grid.margin + row.depth * TREE_INDENT_PER_DEPTH
  const counted = `${count} ${count === 1 ? countNoun.one : countNoun.many}`
  return (
    <View>
      <Pressable
        role="button"
        aria-selected={selected}
        aria-label={[name, parentName && `in ${parentName}`, counted].filter(Boolean).join(', ')}
        testID={testID}
        onPress={onPress}
        style={look.row}
      >
        {selected && <View style={look.selectedFill} />}
        <View style={[look.content, { paddingLeft: indent + TREE_CARET_SLOT }]}>
          <View style={[styles.square, { backgroundColor: row.squareColor }]} />
          <AppText numberOfLines={1} style={look.name}>
            {name}
            {parentName !== null && (
              <AppText style={{ color: color.tertiary }}>
                {PARENT_SUFFIX_SEPARATOR + parentName}
              </AppText>
            )}
          </AppText>
          <AppText style={[look.count, selected && look.countOnTint]}>{count}</AppText>
        </View>
      </Pressable>
      {row.hasChildren && <Caret row={row} left={indent} onToggle={onToggle} />}
    </View>
  )
}

type CaretProps = Pick<Props, 'row' | 'onToggle'> & { left: number }

/** Stands beside the row's button, because a button can't hold another one. */
function Caret({ row: { name, expanded }, left, onToggle }: CaretProps) {
  const { color } = useV2Theme()
  return (
    <Pressable
      role="button"
      aria-label={`${expanded ? 'Collapse' : 'Expand'} ${name}`}
      aria-expanded={expanded}
      disabled={!onToggle}
      onPress={onToggle}
      hitSlop={(PICKER_ROW_HEIGHT - TREE_CARET_SLOT) / 2}
      style={[styles.caret, { left }]}
    >
      <View style={!expanded && styles.collapsed}>
        <CaretDownIcon color={color.secondary} size={TREE_CARET_SIZE} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  square: {
    width: TREE_SQUARE_SIZE,
    height: TREE_SQUARE_SIZE,
    borderRadius: TREE_SQUARE_RADIUS,
    marginRight: TREE_SQUARE_NAME_GAP,
  },
  caret: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: TREE_CARET_SLOT,
    alignItems: 'flex-start',
    justifyContent: 'center',
  },
  collapsed: { transform: [{ rotate: '-90deg' }] },
})
