import { type PressableProps, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { radius } from '../tokens'
import { AnimatedPressable } from './AnimatedPressable'
import type { HapticAction } from './haptics'
import type { PressTarget } from './pressFeedback'
import { pressWithSpace } from './pressWithSpace'
import { usePressedFeedback } from './usePressedFeedback'

type Props = Omit<PressableProps, 'onPress' | 'onKeyDown' | 'style'> & {
  onPress?(): void
  /** What is pressed: a row dims, everything else shrinks too. */
  target: PressTarget
  haptic?: HapticAction
  style?: StyleProp<ViewStyle>
}

/** A button, tab or other control without a surface that changes its colour under the finger. */
export function FeedbackPressable({ target, haptic, style, onPress, ...pressable }: Props) {
  const { role = 'button', disabled } = pressable
  const enabled = onPress !== undefined && !disabled
  const { handlers, animatedStyle } = usePressedFeedback({ target, haptic, enabled })
  return (
    <AnimatedPressable
      {...pressable}
      {...handlers}
      role={role}
      onPress={onPress}
      onKeyDown={enabled && role !== 'button' ? pressWithSpace(onPress) : undefined}
      style={[target === 'row' && styles.row, style, animatedStyle]}
    />
  )
}

const styles = StyleSheet.create({
  // The keyboard's ring lies inside a row, which often fills a panel that would cut it off.
  row: { outlineOffset: -3, borderRadius: radius.md },
})
