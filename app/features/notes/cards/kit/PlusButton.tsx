import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export function PlusButton({ label, onPress }: { label: string; onPress(): void }) {
  const { ink, stone } = useTheme().color
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="glyph"
      onPress={onPress}
      aria-label={label}
      style={[styles.button, { backgroundColor: stone }]}
    >
      <CapturePlusIcon color={ink} size={icon.caret} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: 28,
    height: 28,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
