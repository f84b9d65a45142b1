import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PillCapsule } from './PillCapsule'
import type { ToolButton } from './toolMark'

type Props = {
  /** Whether text is selected, which the tools then apply to. */
  hasSelection: boolean
  marks: readonly ToolButton[]
}

/** A floating toolbar. In a narrow window, its buttons move closer together. */
export function ToolPill({ hasSelection, marks }: Props) {
  const label = hasSelection ? 'Selected words' : 'Note tools'
  return (
    <PillCapsule key={label} label={label}>
      {marks.map((mark) => (
        <Mark key={mark.label} {...mark} />
      ))}
    </PillCapsule>
  )
}

function Mark({ label, glyph: Glyph, isActive = false, isDisabled = false, ...mark }: ToolButton) {
  const { accent, secondary, tertiary, hairline } = useTheme().color
  const enabledColor = isActive ? accent : secondary
  return (
    <>
      {mark.startsGroup && <View style={[styles.divider, { backgroundColor: hairline }]} />}
      <PlainPressable
        target="glyph"
        haptic="chipToggle"
        aria-label={label}
        aria-pressed={isActive}
        accessibilityState={{ selected: isActive, disabled: isDisabled }}
        disabled={isDisabled}
        onPress={mark.onPress}
        style={styles.mark}
      >
        <View>
          <Glyph color={isDisabled ? tertiary : enabledColor} size={icon.tool} />
          {mark.badge}
        </View>
      </PlainPressable>
    </>
  )
}

const styles = StyleSheet.create({
  mark: {
    width: size.button,
    height: size.toolPill,
    flexShrink: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  divider: { width: 1, height: icon.tool, marginHorizontal: space.s1 },
})
