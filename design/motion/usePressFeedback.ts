import { useAnimatedStyle, useSharedValue, withSpring, withTiming } from 'react-native-reanimated'
import { type HapticAction, haptic } from './haptics'
import { snappy } from './motion'
import { useReducedMotion } from './useReducedMotion'

const pressedLook = {
  row: { scale: 1, opacity: 0.6 },
  chip: { scale: 0.96, opacity: 0.85 },
  glyph: { scale: 0.9, opacity: 0.7 },
  /** Not dimmed, because surfaces change their colour instead. */
  surface: { scale: 0.98, opacity: 1 },
}

export type PressTarget = keyof typeof pressedLook

type Options = { target: PressTarget; haptic?: HapticAction; enabled?: boolean }

/** `PlainPressable` and `SurfacePressable` already include this feedback. */
export function usePressFeedback({ target, haptic: action, enabled = true }: Options) {
  const reduced = useReducedMotion()
  const { scale, opacity } = pressedLook[target]
  const press = useSharedValue(0)

  const style = useAnimatedStyle(() => {
    const dimmed = { opacity: 1 - (1 - opacity) * press.get() }
    if (reduced || scale === 1) return dimmed
    return { ...dimmed, transform: [{ scale: 1 - (1 - scale) * press.get() }] }
  })
  const onPressIn = () => {
    if (!enabled) return
    press.set(reduced ? 1 : withTiming(1, { duration: 80 }))
    if (action) haptic(action)
  }
  const onPressOut = () => {
    press.set(reduced ? 0 : withSpring(0, snappy))
  }
  return { handlers: { onPressIn, onPressOut }, style }
}
