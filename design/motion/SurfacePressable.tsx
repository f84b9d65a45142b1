import type { ReactNode } from 'react'
import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { usePressFeedback } from './usePressFeedback'
import { usePressOnce } from './usePressOnce'
import { usePressReach } from './usePressReach'

type Props = Omit<PressableProps, 'style' | 'hitSlop' | 'children'> & {
  /** The surface, which may look different while it's pressed. */
  surface(isPressed: boolean): StyleProp<ViewStyle>
  /** How the surface takes part in its parent's layout. */
  frame?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** A button with a surface of its own: a card, a tile, a chip, a header's circle. */
export function SurfacePressable({ surface, frame, children, ...pressable }: Props) {
  const feedback = usePressFeedback({ target: 'surface' })
  const press = usePressOnce(pressable.onPress)
  const reach = usePressReach(pressable.onLayout)
  return (
    <Animated.View style={[feedback.style, frame]}>
      <Pressable
        role="button"
        {...pressable}
        onPress={press}
        {...feedback.handlers}
        {...reach.props}
        style={({ pressed }) => surface(pressed)}
      >
        {reach.area}
        {children}
      </Pressable>
    </Animated.View>
  )
}
