import { Pressable, type StyleProp, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { type PressableControl, usePressable } from './usePressable'
import { usePressFeedback } from './usePressFeedback'

type Props = PressableControl & {
  /** The surface, which may look different while it's pressed. */
  surface(isPressed: boolean): StyleProp<ViewStyle>
  /** How the surface takes part in its parent's layout. */
  frame?: StyleProp<ViewStyle>
}

/** A button with a surface of its own: a card, a tile, a chip, a header's circle. */
export function SurfacePressable({ surface, frame, ...props }: Props) {
  const { enabled, ...pressable } = usePressable(props)
  const feedback = usePressFeedback({ target: 'surface', enabled })
  return (
    <Animated.View style={[feedback.style, frame]}>
      <Pressable {...pressable} {...feedback.handlers} style={({ pressed }) => surface(pressed)} />
    </Animated.View>
  )
}
