import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { usePress } from './usePress'

type Props = Omit<PressableProps, 'style'> & {
  /** The surface, which may look different while it's pressed. */
  surface(isPressed: boolean): StyleProp<ViewStyle>
  /** How the surface takes part in its parent's layout. */
  frame?: StyleProp<ViewStyle>
}

/** A button with a surface of its own: a card, a tile, a chip, a header's circle. */
export function SurfacePressable({ surface, frame, ...pressable }: Props) {
  const press = usePress()
  return (
    <Animated.View style={[press.style, frame]}>
      <Pressable
        role="button"
        {...pressable}
        {...press.handlers}
        style={surface(press.isPressed)}
      />
    </Animated.View>
  )
}
