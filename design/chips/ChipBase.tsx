import type { ReactNode } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { ClearX } from '../glyphs/sizedGlyphs'
import type { HapticAction } from '../motion/haptics'
import { usePressedFeedback } from '../motion/usePressedFeedback'
import { chip } from './chipGeometry'
import { useChipOutlinedFill, useChipTheme } from './chipTheme'
import { rowZero } from './rowZero'

type Clear = { onPress(): void; label: string; color: string }

type Props = {
  children: ReactNode
  onPress?(): void
  accessibilityLabel: string
  /** A chip without a fill is outlined. */
  fill?: string
  selected?: boolean
  disabled?: boolean
  /** Null keeps the chip still under the finger. */
  haptic?: HapticAction | null
  /** Ends the chip in a button of its own that clears what the chip stands for. */
  clear?: Clear
  testID?: string
}

/** The pill that every chip of a list's control band is drawn on. */
export function ChipBase({ children, onPress, fill, haptic = 'chipToggle', ...props }: Props) {
  const { accessibilityLabel, selected, disabled = false, clear, testID } = props
  const { hairline } = useChipTheme()
  const outlinedFill = useChipOutlinedFill() ?? 'transparent'
  const feedback = usePressedFeedback({
    target: 'chip',
    haptic: haptic ?? undefined,
    enabled: onPress !== undefined && !disabled,
  })
  const paint = fill
    ? { backgroundColor: fill, borderColor: fill }
    : { backgroundColor: outlinedFill, borderColor: hairline }
  return (
    <Animated.View style={[styles.pill, paint, feedback.animatedStyle]}>
      <Pressable
        {...feedback.handlers}
        onPress={onPress}
        disabled={disabled || onPress === undefined}
        role="button"
        aria-label={accessibilityLabel}
        aria-pressed={selected}
        accessibilityState={{ selected, disabled }}
        testID={testID}
        hitSlop={reach}
        style={[styles.face, !clear && styles.end]}
      >
        {children}
      </Pressable>
      {clear && <ChipClearButton {...clear} />}
    </Animated.View>
  )
}

/** Beside the chip's face, not in it: a screen reader can't reach a button inside a button. */
function ChipClearButton({ onPress, label, color }: Clear) {
  return (
    <Pressable
      onPress={onPress}
      role="button"
      aria-label={label}
      hitSlop={reach}
      style={({ pressed }) => [styles.clear, pressed && styles.pressed]}
    >
      <ClearX color={color} size={chip.clearSize} />
    </Pressable>
  )
}

const reach = { top: rowZero.chipTopInset, bottom: rowZero.chipTopInset }
const paddingX = chip.paddingX - chip.borderWidth

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    minHeight: chip.height,
    flexShrink: 1,
    borderRadius: chip.radius,
    borderWidth: chip.borderWidth,
  },
  face: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, paddingLeft: paddingX },
  end: { paddingRight: paddingX },
  clear: { justifyContent: 'center', paddingLeft: chip.clearGap, paddingRight: paddingX },
  pressed: { opacity: 0.6 },
})
