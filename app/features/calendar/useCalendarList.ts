import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useRef } from 'react'
import type Animated from 'react-native-reanimated'
import { useAnimatedRef, useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'
import type { CalendarViewProps } from './calendarView'
import { GLIDE_MS } from './useCalendarPlace'

/** A way of more screens than this isn't scrolled, but jumped. */
const FAR = 3

type Options = Pick<CalendarViewProps, 'day' | 'follows' | 'asked' | 'isInFront'> & {
  startY: number
  height: number
  /** Where the list stands when one comes to a day, and how near it is already there. */
  yOfDay(day: string): { y: number; near: number }
  /** What is there has to be drawn at once. */
  onJump(y: number): void
}

/** The list of a calendar view, which goes where the calendar is and where somebody asks it to. */
export function useCalendarList({ day, asked, isInFront, startY, ...options }: Options) {
  const list = useAnimatedRef<Animated.ScrollView>()
  const scroll = useSharedValue(startY)
  const reduced = useReducedMotion()
  const isFocused = useIsFocused()
  const onScroll = useAnimatedScrollHandler(({ contentOffset, layoutMeasurement }) => {
    // Below another screen a page has no height, and browsers forget where it was.
    if (layoutMeasurement.height > 0) scroll.set(contentOffset.y)
  })
  useEffect(() => {
    if (isFocused) list.current?.scrollTo({ y: scroll.get(), animated: false })
  }, [isFocused, list, scroll])

  const glide = useRef({ day, endsAt: 0 })
  const goTo = useEffectEvent((next: string, isSeen: boolean) => {
    const { y, near } = options.yOfDay(next)
    const way = Math.abs(y - scroll.get())
    if (way < near) return
    const animated = isSeen && !reduced && way < FAR * options.height
    if (!animated) {
      scroll.set(y)
      options.onJump(y)
    }
    glide.current = { day: next, endsAt: animated ? Date.now() + GLIDE_MS : 0 }
    list.current?.scrollTo({ y, animated })
  })
  const follow = useEffectEvent(() => {
    if (options.follows) goTo(day, false)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new day is followed.
  useEffect(() => follow(), [day])
  const answered = useRef(asked)
  useEffect(() => {
    if (answered.current === asked) return
    answered.current = asked
    goTo(asked.day, isInFront)
  }, [asked, isInFront])
  return {
    list,
    scroll,
    scroller: { ref: list, onScroll, ...SCROLLER },
    /** Where the list is gliding to. Null while it isn't. */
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
