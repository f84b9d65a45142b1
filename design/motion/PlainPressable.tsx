import type { Ref } from 'react'
import {
  type HostInstance,
  Pressable,
  type StyleProp,
  StyleSheet,
  type ViewStyle,
} from 'react-native'
import Animated from 'react-native-reanimated'
import { radius, ringInside } from '../tokens'
import { type HapticAction, haptic } from './haptics'
import { type PressableControl, usePressable } from './usePressable'
import { type PressTarget, usePressFeedback } from './usePressFeedback'

const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

type Props = PressableControl & {
  /** Determines the visual feedback. "still" has none, for controls that show their new state, such as checkboxes. */
  target: PressTarget | 'still'
  haptic?: HapticAction
  style?: StyleProp<ViewStyle>
  ref?: Ref<HostInstance>
}

type StillProps = Omit<Props, 'target'>
type MovingProps = StillProps & { target: PressTarget }

/** A button, row, tab or other control. Use `SurfacePressable` if its surface changes colour when pressed. */
export function PlainPressable({ target, ...props }: Props) {
  if (target === 'still') return <StillPressable {...props} />
  return <MovingPressable {...props} target={target} />
}

function MovingPressable({ target, haptic: action, style, ...props }: MovingProps) {
  const { enabled, ...pressable } = usePressable(props)
  const feedback = usePressFeedback({ target, haptic: action, enabled })
  return (
    <AnimatedPressable
      {...pressable}
      {...feedback.handlers}
      style={[target === 'row' ? styles.row : styles.small, style, feedback.style]}
    />
  )
}

/** A separate component without animations, which renders faster in long lists. */
function StillPressable({ haptic: action, style, ...props }: StillProps) {
  const { enabled, ...pressable } = usePressable(props)
  const onPressIn = () => {
    if (enabled && action) haptic(action)
  }
  return <Pressable {...pressable} onPressIn={onPressIn} style={[styles.small, style]} />
}

const styles = StyleSheet.create({
  // The focus ring follows these corners. Around a row, the ring would often be cut off.
  row: { ...ringInside, borderRadius: radius.md },
  small: { borderRadius: radius.sm },
})
