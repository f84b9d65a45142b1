import { StyleSheet, View } from 'react-native'
import { CaretDownIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import type { PickerRow } from './fendleFilterRows'
import { CARET_SLOT, TreeLead, treeIndent } from './TreeLead'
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
  const { color } = useTheme()
  const { name, count, selected, parentName } = row
  const squarePaint =
    row.squareColor === null
      ? { borderWidth: 1, borderColor: color.tertiary }
      : { backgroundColor: row.squareColor }
  const counted = `${count} ${count === 1 ? countNoun.one : countNoun.many}`
  return (
    <View>
      <PlainPressable
        target="row"
        role="radio"
        aria-checked={selected}
        aria-label={[name, parentName && `in ${parentName}`, counted].filter(Boolean).join(', ')}
        testID={testID}
        onPress={onPress}
        style={look.row}
      >
        {selected && <View style={look.selectedFill} />}
        <View style={look.content}>
          <TreeLead depth={row.depth} square={squarePaint} />
          <AppText numberOfLines={3} style={look.name}>
            {name}
            {parentName !== null && (
              <AppText style={{ color: color.tertiary }}>
                {PARENT_SUFFIX_SEPARATOR + parentName}
              </AppText>
            )}
          </AppText>
          <AppText style={[look.count, selected && look.countOnTint]}>{count}</AppText>
        </View>
      </PlainPressable>
      {row.hasChildren && <Caret row={row} onToggle={onToggle} />}
    </View>
  )
}

/** Stands beside the row's button, because a button can't hold another one. */
function Caret({ row, onToggle }: Pick<Props, 'row' | 'onToggle'>) {
  const { name, expanded, depth } = row
  const { color } = useTheme()
  return (
    <PlainPressable
      target="glyph"
      aria-label={`${expanded ? 'Collapse' : 'Expand'} ${name}`}
      aria-expanded={expanded}
      disabled={!onToggle}
      onPress={onToggle}
      style={[styles.caret, { left: treeIndent(depth) }]}
    >
      <View style={!expanded && styles.collapsed}>
        <CaretDownIcon color={color.secondary} size={12} />
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  caret: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: CARET_SLOT,
    alignItems: 'flex-start',
    justifyContent: 'center',
  },
  collapsed: { transform: [{ rotate: '-90deg' }] },
})
