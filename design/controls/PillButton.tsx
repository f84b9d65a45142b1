import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import type { HapticAction } from '../motion/haptics'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'

type Props = {
  label: string
  lead?: ReactNode
  onPress(): void
  paint: { fill: string; label: string; edge?: string }
  disabled?: boolean
  busy?: boolean
  haptic?: HapticAction
  accessibilityLabel?: string
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** A large button in any colours. `PrimaryButton` uses the accent colour. */
export function PillButton({ label, lead, paint, disabled = false, style, ...props }: Props) {
  const { stone, secondary } = useTheme().color
  const colors: Props['paint'] = disabled ? { fill: stone, label: secondary } : paint
  return (
    <PlainPressable
      target="chip"
      haptic={props.haptic}
      onPress={props.onPress}
      disabled={disabled}
      aria-busy={props.busy}
      aria-label={props.accessibilityLabel}
      testID={props.testID}
      style={[
        styles.pill,
        { backgroundColor: colors.fill },
        colors.edge !== undefined && { borderWidth: 1, borderColor: colors.edge },
        style,
      ]}
    >
      {lead}
      <AppText numberOfLines={2} style={[styles.label, { color: colors.label }]}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  pill: {
    minHeight: size.button,
    flexDirection: 'row',
    gap: space.s2,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.s5,
    paddingVertical: space.s2,
    borderRadius: radius.pill,
  },
  label: {
    flexShrink: 1,
    fontFamily: families.sansSemiBold,
    fontSize: 14,
    letterSpacing: trackingPx(14),
    textAlign: 'center',
  },
})
