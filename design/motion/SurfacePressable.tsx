import { Pressable, type StyleProp, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { type PressableControl, usePressable } from './usePressable'
import { usePressFeedback } from './usePressFeedback'

type Props = PressableControl & {
  surface(isPressed: boolean): StyleProp<ViewStyle>
  /** The layout of the surface in its parent. */
  frame?: StyleProp<ViewStyle>
}

/** A button with a surface of its own, such as a card, a tile, a chip or a round header button. */
export function SurfacePressable({ surface, frame, ...props }: Props) {
  const { enabled, ...pressable } = usePressable(props)
  const feedback = usePressFeedback({ target: 'surface', enabled })
  return (
    <Animated.View style={[feedback.style, frame]}>
      <Pressable {...pressable} {...feedback.handlers} style={({ pressed }) => surface(pressed)} />
    </Animated.View>
  )
}
