import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PillCapsule } from './PillCapsule'
import type { ToolButton } from './toolButton'

type Props = {
  hasSelection: boolean
  buttons: readonly ToolButton[]
}

/** A note's toolbar. */
export function ToolPill({ hasSelection, buttons }: Props) {
  const label = hasSelection ? 'Selected words' : 'Note tools'
  return (
    <PillCapsule key={label} label={label}>
      {buttons.map((tool) => (
        <Tool key={tool.label} {...tool} />
      ))}
    </PillCapsule>
  )
}

function Tool({ label, glyph: Glyph, isActive, isDisabled = false, ...tool }: ToolButton) {
  const { accent, secondary, tertiary, hairline } = useTheme().color
  const enabledColor = isActive ? accent : secondary
  return (
    <>
      {tool.startsGroup && <View style={[styles.divider, { backgroundColor: hairline }]} />}
      <PlainPressable
        target="glyph"
        haptic="chipToggle"
        aria-label={label}
        aria-pressed={isActive}
        accessibilityState={{ selected: isActive, disabled: isDisabled }}
        disabled={isDisabled}
        onPress={tool.onPress}
        style={styles.tool}
      >
        <View style={isDisabled && styles.disabled}>
          <Glyph color={isDisabled ? tertiary : enabledColor} size={icon.tool} />
          {tool.badge}
        </View>
      </PlainPressable>
    </>
  )
}

const styles = StyleSheet.create({
  tool: {
    width: size.button,
    height: size.toolPill,
    flexShrink: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // The tertiary colour alone looks almost like the secondary one.
  disabled: { opacity: 0.4 },
  divider: { width: 1, height: icon.tool, marginHorizontal: space.s1 },
})
