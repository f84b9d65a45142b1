import { useState } from 'react'
import {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { press } from './motion'

/** Shrinks a control a little while it is pressed, and tells whether it is. */
export function usePress() {
  const [isPressed, setIsPressed] = useState(false)
  const reduced = useReducedMotion()
  const scale = useSharedValue(1)
  const style = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))

  const show = (pressed: boolean) => {
    setIsPressed(pressed)
    if (!reduced) scale.set(withSpring(pressed ? press.scale : 1, press.spring))
  }
  return {
    handlers: { onPressIn: () => show(true), onPressOut: () => show(false) },
    style,
    isPressed,
  }
}
