import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { dark, neutrals } from '../basePalette'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import type { HapticAction } from '../motion/haptics'
import { useV2Theme } from '../theme/useV2Theme'
import { radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'

type Props = {
  label: string
  onPress(): void
  paint: { fill: string; label: string; edge?: string }
  disabled?: boolean
  haptic?: HapticAction
  accessibilityLabel?: string
  style?: StyleProp<ViewStyle>
  testID?: string
}

const disabledPaint = {
  light: { fill: neutrals.stoneDeep, label: neutrals.mutedOnTint },
  dark: { fill: dark.hairlineOnCard, label: dark.secondary },
}

/** The button as wide as its screen or sheet: the main thing to do there. */
export function PillButton({ label, paint, disabled = false, style, ...props }: Props) {
  const { mode } = useV2Theme()
  const look: Props['paint'] = disabled ? disabledPaint[mode] : paint
  return (
    <FeedbackPressable
      target="chip"
      haptic={props.haptic}
      onPress={props.onPress}
      disabled={disabled}
      aria-label={props.accessibilityLabel}
      testID={props.testID}
      style={[
        styles.pill,
        { backgroundColor: look.fill },
        look.edge !== undefined && { borderWidth: 1, borderColor: look.edge },
        style,
      ]}
    >
      <AppText numberOfLines={1} style={[styles.label, { color: look.label }]}>
        {label}
      </AppText>
    </FeedbackPressable>
  )
}

const styles = StyleSheet.create({
  pill: {
    height: size.button,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.s5,
    borderRadius: radius.pill,
  },
  label: { fontFamily: families.sansSemiBold, fontSize: 14, letterSpacing: trackingPx(14) },
})
