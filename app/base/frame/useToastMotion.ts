import { useEffect, useState } from 'react'
import { usePanGesture } from 'react-native-gesture-handler'
import {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { clearMessage } from './appMessage'
import { headerFoot } from './chrome/headerFoot'
import type { AppMessage } from './messageRules'
import { isSwipedAway, toastDrag } from './toastGeometry'

const ENTER_TRAVEL = 8
const ENTER_SPRING = { damping: 40, stiffness: 400, mass: 1, overshootClamping: true }
const FADE_IN = { duration: 160 }
const FADE_OUT = { duration: 180 }
const LATE_TAP_MS = 400
const SWIPE_TRAVEL = -56
const SWIPE_OUT = { duration: 120, easing: Easing.out(Easing.quad) }

export function useToastMotion(message: AppMessage | null) {
  const rise = useSharedValue(0)
  const fade = useSharedValue(0)
  const drag = useSharedValue(0)

  // A message stays rendered until it has faded out. With a button, it also covers its area a little longer, so
  // that a late tap on "Undo" doesn't hit something else.
  const [drawn, setDrawn] = useState(message)
  const [hasFaded, setFaded] = useState(false)
  const isFadedOut = hasFaded && message === null && drawn !== null
  // The position is fixed when the message appears, even if the screen changes.
  const [top, setTop] = useState(headerFoot)
  if (message !== null && message !== drawn) {
    setDrawn(message)
    setFaded(false)
    if (message.token !== drawn?.token) setTop(headerFoot())
  }

  const lateTapMs = drawn?.action ? LATE_TAP_MS : 0
  const token = message?.token ?? null
  useEffect(() => {
    if (token === null) {
      const fadeOut = withTiming(0, FADE_OUT, (isDone) => {
        if (isDone) scheduleOnRN(setFaded, true)
      })
      fade.set(fadeOut)
      return
    }
    drag.set(0)
    rise.set(ENTER_TRAVEL)
    rise.set(withSpring(0, ENTER_SPRING))
    fade.set(0)
    fade.set(withTiming(1, FADE_IN))
  }, [token, rise, fade, drag])

  useEffect(() => {
    if (!isFadedOut) return
    const end = setTimeout(() => setDrawn(null), lateTapMs)
    return () => clearTimeout(end)
  }, [isFadedOut, lateTapMs])

  function swipedAway(): void {
    clearMessage()
    setDrawn(null)
  }

  const gesture = usePanGesture({
    enabled: token !== null,
    activeOffsetY: [-6, 6],
    failOffsetX: [-12, 12],
    onUpdate: ({ translationY }) => drag.set(toastDrag(translationY)),
    onDeactivate: ({ translationY, velocityY, canceled }) => {
      if (canceled || !isSwipedAway({ travel: translationY, speed: velocityY })) {
        drag.set(withSpring(0, ENTER_SPRING))
        return
      }
      drag.set(withTiming(SWIPE_TRAVEL, SWIPE_OUT))
      const fadeOut = withTiming(0, SWIPE_OUT, (isDone) => {
        // `isDone` is false if another message has appeared in the meantime.
        if (isDone) scheduleOnRN(swipedAway)
      })
      fade.set(fadeOut)
    },
  })
  const motion = useAnimatedStyle(() => ({
    opacity: fade.get(),
    transform: [{ translateY: rise.get() + drag.get() }],
  }))
  return { drawn, isFadedOut, top, gesture, motion }
}
