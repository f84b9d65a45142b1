import type { ReactNode, Ref } from 'react'
import {
  type HostInstance,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  type ViewStyle,
} from 'react-native'
import Animated from 'react-native-reanimated'
import { radius } from '../tokens'
import type { HapticAction } from './haptics'
import { pressWithKeys } from './pressWithKeys'
import { type PressTarget, usePressFeedback } from './usePressFeedback'
import { usePressReach } from './usePressReach'

const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

type Props = Omit<PressableProps, 'onPress' | 'onKeyDown' | 'style' | 'hitSlop' | 'children'> & {
  onPress?(): void
  /** What answers the finger. A check box or segment shows its new state instead: it is `still`. */
  target: PressTarget
  haptic?: HapticAction
  style?: StyleProp<ViewStyle>
  children?: ReactNode
  ref?: Ref<HostInstance>
}

/** A button, row, tab or other control without a surface that changes under the finger. */
export function PlainPressable({ target, haptic, style, onPress, children, ...pressable }: Props) {
  const { role = 'button', disabled, onLayout } = pressable
  const enabled = onPress !== undefined && !disabled
  const feedback = usePressFeedback({ target, haptic, enabled })
  const reach = usePressReach(onLayout)
  return (
    <AnimatedPressable
      {...pressable}
      {...feedback.handlers}
      {...reach.props}
      role={role}
      onPress={onPress}
      onKeyDown={enabled && role !== 'button' ? pressWithKeys(onPress) : undefined}
      style={[target === 'row' ? styles.row : styles.small, style, feedback.style]}
    >
      {reach.area}
      {children}
    </AnimatedPressable>
  )
}

const styles = StyleSheet.create({
  // The keyboard's ring follows the corners. In a row it lies inside, because a row often fills a
  // panel that would cut it off.
  row: { outlineOffset: -3, borderRadius: radius.md },
  small: { borderRadius: radius.sm },
})
