import { StyleSheet, View } from 'react-native'
import { neutrals } from '../basePalette'
import { CaretDownIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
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
  // On a sheet a square of stone would be lost in light mode, and glare in dark mode.
  const squarePaint =
    row.squareColor === neutrals.stone
      ? { borderWidth: 1, borderColor: color.tertiary }
      : { backgroundColor: row.squareColor }
  const counted = `${count} ${count === 1 ? countNoun.one : countNoun.many}`
  return (
    <View>
      <FeedbackPressable
        target="row"
        aria-selected={selected}
        aria-label={[name, parentName && `in ${parentName}`, counted].filter(Boolean).join(', ')}
        testID={testID}
        onPress={onPress}
        style={look.row}
      >
        {selected && <View style={look.selectedFill} />}
        <View style={[look.content, { paddingLeft: indent + TREE_CARET_SLOT }]}>
          <View style={[styles.square, squarePaint]} />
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
      </FeedbackPressable>
      {row.hasChildren && <Caret row={row} left={indent} onToggle={onToggle} />}
    </View>
  )
}

type CaretProps = Pick<Props, 'row' | 'onToggle'> & { left: number }

/** Stands beside the row's button, because a button can't hold another one. */
function Caret({ row: { name, expanded }, left, onToggle }: CaretProps) {
  const { color } = useV2Theme()
  return (
    <FeedbackPressable
      target="glyph"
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
    </FeedbackPressable>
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
