import type { Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'

type Props = {
  label: string
  isActive?: boolean
  isDisabled?: boolean
  onPress(): void
} & ({ glyph: Glyph; children?: undefined } | { glyph?: undefined; children: ReactNode })

export function PanelButton({ label, isActive, isDisabled = false, ...button }: Props) {
  const { accent, accentSoft, hairlineOnCard, ink, tertiary, well } = useTheme().color
  const { glyph: Glyph, onPress, children } = button
  const enabledColor = isActive ? accent : ink
  return (
    <PlainPressable
      target="chip"
      haptic="chipToggle"
      aria-label={label}
      aria-pressed={isActive}
      accessibilityState={{ selected: isActive, disabled: isDisabled }}
      disabled={isDisabled}
      onPress={onPress}
      style={[
        styles.button,
        {
          backgroundColor: isActive ? accentSoft : well,
          borderColor: isActive ? accentSoft : hairlineOnCard,
        },
      ]}
    >
      {Glyph ? <Glyph color={isDisabled ? tertiary : enabledColor} size={icon.row} /> : children}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: size.search,
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: radius.md,
  },
})
