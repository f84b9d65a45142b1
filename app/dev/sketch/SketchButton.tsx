import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { HardShadow } from './HardShadow'
import { fonts, type SketchTheme, useTheme } from './useTheme'

const RADIUS = 6

type Props = {
  title: string
  variant?: keyof typeof LOOKS
  fullWidth?: boolean
  disabled?: boolean
  icon?: ReactNode
  onPress(): void
}

export function SketchButton({ title, variant = 'primary', icon, ...props }: Props) {
  const { fullWidth = true, disabled = false, onPress } = props
  const { fill, label, line, isDashed, shadow } = LOOKS[variant](useTheme())
  const button = (
    <PlainPressable
      target="row"
      onPress={onPress}
      disabled={disabled}
      aria-disabled={disabled}
      style={[
        styles.button,
        { backgroundColor: fill, borderColor: line },
        isDashed && styles.dashed,
      ]}
    >
      {icon}
      <AppText numberOfLines={1} style={[styles.title, { color: label }]}>
        {title}
      </AppText>
    </PlainPressable>
  )
  return (
    <View style={[!fullWidth && styles.narrow, disabled && styles.disabled]}>
      {shadow === undefined ? (
        button
      ) : (
        <HardShadow color={shadow} offset={3} radius={RADIUS}>
          {button}
        </HardShadow>
      )}
    </View>
  )
}

type Look = { fill: string; label: string; line: string; isDashed?: boolean; shadow?: string }

const LOOKS = {
  primary: ({ blue, accentText, ink }: SketchTheme): Look => ({
    fill: blue,
    label: accentText,
    line: ink,
    shadow: ink,
  }),
  secondary: ({ white, ink, shadowSoft }: SketchTheme): Look => ({
    fill: white,
    label: ink,
    line: ink,
    shadow: shadowSoft,
  }),
  ghostDashed: ({ blue }: SketchTheme): Look => ({
    fill: 'transparent',
    label: blue,
    line: blue,
    isDashed: true,
  }),
  danger: ({ white, red }: SketchTheme): Look => ({ fill: white, label: red, line: red }),
}

const styles = StyleSheet.create({
  narrow: { alignSelf: 'flex-start' },
  disabled: { opacity: 0.45 },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderWidth: 2,
    borderRadius: RADIUS,
  },
  dashed: { borderStyle: 'dashed' },
  title: { flexShrink: 1, fontFamily: fonts.hand, fontSize: 16 },
})
