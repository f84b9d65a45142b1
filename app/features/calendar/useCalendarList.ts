import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useRef } from 'react'
import type Animated from 'react-native-reanimated'
import { useAnimatedRef, useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'
import type { CalendarViewProps } from './calendarView'
import { MAX_GLIDE_MS } from './useCurrentDay'

/** If the target is further away than this many screens, the list jumps there without scrolling. */
const MAX_GLIDE_SCREENS = 3

type Options = Pick<CalendarViewProps, 'day' | 'follows' | 'dayRequest' | 'isInFront'> & {
  startY: number
  height: number
  /** The scroll position for a day. If the list is already within `near` points of that position, it doesn't move. */
  yOfDay(day: string): { y: number; near: number }
  /** Called before the list jumps, so that the rows there can be drawn in time. */
  onJump(y: number): void
}

/** Follows the other views of the calendar, and scrolls to the days that the person chooses. */
export function useCalendarList({ day, dayRequest, isInFront, startY, ...options }: Options) {
  const list = useAnimatedRef<Animated.ScrollView>()
  const scroll = useSharedValue(startY)
  const reduced = useReducedMotion()
  const isFocused = useIsFocused()
  const onScroll = useAnimatedScrollHandler(({ contentOffset, layoutMeasurement }) => {
    // While another screen covers this one, the list has no height, and browsers forget its scroll position.
    if (layoutMeasurement.height > 0) scroll.set(contentOffset.y)
  })
  useEffect(() => {
    if (isFocused) list.current?.scrollTo({ y: scroll.get(), animated: false })
  }, [isFocused, list, scroll])

  const glide = useRef({ day, endsAt: 0 })
  const goTo = useEffectEvent((next: string, isVisible: boolean) => {
    const { y, near } = options.yOfDay(next)
    const distance = Math.abs(y - scroll.get())
    if (distance < near) return
    const animated = isVisible && !reduced && distance < MAX_GLIDE_SCREENS * options.height
    if (!animated) {
      scroll.set(y)
      options.onJump(y)
    }
    glide.current = { day: next, endsAt: animated ? Date.now() + MAX_GLIDE_MS : 0 }
    list.current?.scrollTo({ y, animated })
  })
  const follow = useEffectEvent(() => {
    if (options.follows) goTo(day, false)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: follows each new day
  useEffect(() => follow(), [day])
  const handledRequest = useRef(dayRequest)
  useEffect(() => {
    if (handledRequest.current === dayRequest) return
    handledRequest.current = dayRequest
    goTo(dayRequest.day, isInFront)
  }, [dayRequest, isInFront])
  return {
    list,
    scroll,
    scroller: { ref: list, onScroll, ...SCROLLER },
    /** The scroll position that the list is gliding to, or null. */
    glidesTo(): number | null {
      const { day, endsAt } = glide.current
      return Date.now() < endsAt ? options.yOfDay(day).y : null
    },
  }
}

const SCROLLER = {
  scrollEventThrottle: 16,
  showsVerticalScrollIndicator: false,
  contentInsetAdjustmentBehavior: 'never',
} as const
