import { useLayoutEffect, useRef } from 'react'
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { CheckIcon } from '../glyphs/icons'
import { bouncy } from '../motion/motion'
import { useReducedMotion } from '../motion/useReducedMotion'
import { useTheme } from '../theme/useTheme'

type Props = {
  checked: boolean
  /** Identifies the item. Long lists reuse rows for other items, and their ticks must appear without an animation. */
  subject?: string
}

/** Clamped, because the spring would otherwise swing back and show the tick again for a moment. */
const untick = { damping: 28, stiffness: 360, mass: 1, overshootClamping: true }

export function TickMark({ checked, subject }: Props) {
  const { onAccent } = useTheme().color
  const reduced = useReducedMotion()
  const shown = checked ? 1 : 0
  const tick = useSharedValue(shown)
  const lastSubject = useRef(subject)
  useLayoutEffect(() => {
    const isOther = lastSubject.current !== subject
    lastSubject.current = subject
    tick.set(reduced || isOther ? shown : withSpring(shown, checked ? bouncy : untick))
  }, [tick, subject, checked, shown, reduced])
  const style = useAnimatedStyle(() => {
    const grown = Math.max(0, tick.get())
    return { opacity: grown, transform: [{ scale: grown }] }
  })
  return (
    <Animated.View style={style}>
      <CheckIcon color={onAccent} size={14} />
    </Animated.View>
  )
}
