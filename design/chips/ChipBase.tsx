import type { ReactNode } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { withAlpha } from '../colour/colourText'
import { ClearX } from '../glyphs/sizedGlyphs'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import type { HapticAction } from '../motion/haptics'
import { usePressedFeedback } from '../motion/usePressedFeedback'
import { chip } from './chipGeometry'
import { useChipOutlinedFill, useChipTheme } from './chipTheme'
import { rowZero } from './rowZero'

/** See-through, so that the outline shows on every mood. */
const OUTLINE_ALPHA = 0.14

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
  const { text } = useChipTheme()
  const outlinedFill = useChipOutlinedFill() ?? 'transparent'
  const feedback = usePressedFeedback({
    target: 'chip',
    haptic: haptic ?? undefined,
    enabled: onPress !== undefined && !disabled,
  })
  const paint = fill
    ? { backgroundColor: fill, borderColor: fill }
    : { backgroundColor: outlinedFill, borderColor: withAlpha(text.ink, OUTLINE_ALPHA) }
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
        style={[styles.face, !clear && styles.end, disabled && styles.disabled]}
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
    <FeedbackPressable
      target="glyph"
      onPress={onPress}
      aria-label={label}
      hitSlop={reach}
      style={styles.clear}
    >
      <ClearX color={color} size={chip.clearSize} />
    </FeedbackPressable>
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
  disabled: { opacity: 0.4 },
})
