import { StyleSheet, View } from 'react-native'
import { CaretDownIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { CARET_SLOT, treeIndent } from './TreeLead'

type Props = {
  name: string
  depth: number
  expanded: boolean
  onToggle(): void
}

/** Drawn on top of the row instead of inside it, because buttons can't be nested. */
export function TreeCaret({ name, depth, expanded, onToggle }: Props) {
  const { color } = useTheme()
  return (
    <PlainPressable
      target="glyph"
      aria-label={`${expanded ? 'Collapse' : 'Expand'} ${name}`}
      aria-expanded={expanded}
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
