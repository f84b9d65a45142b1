import type { ReactNode } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { withAlpha } from '../colour/colourText'
import { ClearIcon } from '../glyphs/icons'
import type { HapticAction } from '../motion/haptics'
import { PlainPressable } from '../motion/PlainPressable'
import { usePressFeedback } from '../motion/usePressFeedback'
import { usePressOnce } from '../motion/usePressOnce'
import { usePressReach } from '../motion/usePressReach'
import { useTheme } from '../theme/useTheme'
import { chip } from './chipGeometry'
import { useChipOutlinedFill } from './chipOutlinedFill'

/** Translucent, so that the outline is visible on every background colour. */
const OUTLINE_ALPHA = 0.14

type Clear = { onPress(): void; label: string; color: string }

type Props = {
  children: ReactNode
  onPress?(): void
  accessibilityLabel: string
  /** Without a fill, the chip is outlined. */
  fill?: string
  selected?: boolean
  haptic?: HapticAction | null
  clear?: Clear
  testID?: string
}

export function ChipBase({ children, onPress, fill, haptic = 'chipToggle', ...props }: Props) {
  const { accessibilityLabel, selected, clear, testID } = props
  const { color } = useTheme()
  const outlinedFill = useChipOutlinedFill() ?? 'transparent'
  const feedback = usePressFeedback({
    target: 'chip',
    haptic: haptic ?? undefined,
    enabled: onPress !== undefined,
  })
  const press = usePressOnce(onPress)
  const reach = usePressReach()
  const paint = fill
    ? { backgroundColor: fill, borderColor: fill }
    : { backgroundColor: outlinedFill, borderColor: withAlpha(color.ink, OUTLINE_ALPHA) }
  return (
    <Animated.View style={[styles.pill, paint, feedback.style]}>
      <Pressable
        {...feedback.handlers}
        {...reach.props}
        onPress={press}
        disabled={onPress === undefined}
        role="button"
        aria-label={accessibilityLabel}
        aria-pressed={selected}
        accessibilityState={{ selected }}
        testID={testID}
        style={[styles.face, !clear && styles.end]}
      >
        {reach.area}
        {children}
      </Pressable>
      {clear && <ChipClearButton {...clear} />}
    </Animated.View>
  )
}

/** Placed next to the chip's own button, because screen readers can't reach a button inside a button. */
function ChipClearButton({ onPress, label, color }: Clear) {
  return (
    <PlainPressable target="glyph" onPress={onPress} aria-label={label} style={styles.clear}>
      <ClearIcon color={color} size={chip.clearSize} />
    </PlainPressable>
  )
}

const paddingX = chip.paddingX - chip.borderWidth

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    minHeight: chip.height,
    flexShrink: 1,
    borderRadius: chip.radius,
    borderWidth: chip.borderWidth,
  },
  face: {
    flexDirection: 'row',
    alignItems: 'center',
    flexShrink: 1,
    paddingLeft: paddingX,
    borderRadius: chip.radius,
  },
  end: { paddingRight: paddingX },
  clear: {
    borderRadius: chip.radius,
    justifyContent: 'center',
    paddingLeft: chip.clearGap,
    paddingRight: paddingX,
  },
})
