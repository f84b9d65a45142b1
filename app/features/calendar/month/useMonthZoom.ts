import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import type Animated from 'react-native-reanimated'
import {
  type AnimatedRef,
  cancelAnimation,
  Easing,
  type SharedValue,
  scrollTo,
  useDerivedValue,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets'
import type { Pinch } from '../PinchArea'
import { type Spot, spotAt, yOf } from './monthList'
import {
  heightWhilePinching,
  nearestStep,
  opensYear,
  type Step,
  type StepHeights,
  stepAfterPinch,
} from './monthZoom'

const SETTLE = { duration: 240, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

/** The position of the rows while a zoom changes their height. */
export type ZoomedRows = {
  /** The height of every week. */
  height: SharedValue<number>
  /** Moves all rows, so that the point between the fingers stays in place. */
  shift: Readonly<SharedValue<number>>
}

/** The point in the list between the fingers, and its position on the screen. */
type Hold = { y: number; spot: Spot; from: Step; startHeight: number; askedYear: boolean }

type Options = {
  list: AnimatedRef<Animated.ScrollView>
  scroll: SharedValue<number>
  heights: StepHeights
  nameHeight: number
  step: Step
  /**
   * Called when a zoom begins. The contents of all steps must be drawn now, also for weeks that could come into view.
   */
  onBegin(): void
  /** `y` is the final scroll position. The list may have to become longer before it can scroll there. */
  onSettle(step: Step, y: number): void
  onYear(): void
}

/** Changes the height of the weeks with a pinch, which ends at one of the three steps. */
export function useMonthZoom({ list, scroll, heights, nameHeight, step, ...tell }: Options) {
  const { onBegin, onSettle, onYear } = tell
  const reduced = useReducedMotion()
  const height = useSharedValue(heights[step])
  const hold = useSharedValue<Hold | null>(null)
  /**
   * The height that corresponds to the fingers. With reduced motion, the weeks don't follow them until the gesture
   * ends.
   */
  const asked = useSharedValue(heights[step])
  const shift = useDerivedValue(() => {
    const held = hold.get()
    if (held === null) return 0
    return held.y + scroll.get() - yOf(held.spot, { name: nameHeight, week: height.get() })
  })

  function rest(next: Step): void {
    'worklet'
    const held = hold.get()
    if (held !== null) {
      const y = yOf(held.spot, { name: nameHeight, week: heights[next] }) - held.y
      scroll.set(Math.max(0, y))
      scrollTo(list, 0, Math.max(0, y), false)
    }
    hold.set(null)
    scheduleOnRN(onSettle, next, scroll.get())
  }

  function settle(next: Step): void {
    'worklet'
    if (height.get() === heights[next]) {
      rest(next)
      return
    }
    if (reduced) {
      height.set(heights[next])
      // Wait until the list has its new length. Before that, it couldn't scroll far enough.
      requestAnimationFrame(() => rest(next))
      return
    }
    height.set(
      withTiming(heights[next], SETTLE, (isDone) => {
        // If a new pinch has interrupted the animation, it will end at a step itself.
        if (isDone) rest(next)
      }),
    )
  }

  function begin(y: number): void {
    'worklet'
    cancelAnimation(height)
    const startHeight = height.get()
    const spot = spotAt(scroll.get() - shift.get() + y, { name: nameHeight, week: startHeight })
    asked.set(startHeight)
    hold.set({ y, spot, from: nearestStep(startHeight, heights), startHeight, askedYear: false })
    scheduleOnRN(onBegin)
  }

  const pinch: Pinch = {
    onBegin: begin,
    onChange(scale, y) {
      'worklet'
      const held = hold.get()
      if (held === null) return
      const asksNow = !held.askedYear && opensYear(held.from, scale)
      if (asksNow) scheduleOnRN(onYear)
      hold.set({ ...held, y: reduced ? held.y : y, askedYear: held.askedYear || asksNow })
      asked.set(heightWhilePinching(held.startHeight * scale, heights))
      if (!reduced) height.set(asked.get())
    },
    onEnd(speed) {
      'worklet'
      const held = hold.get()
      if (held !== null)
        settle(stepAfterPinch({ from: held.from, height: asked.get(), speed }, heights))
    },
  }

  return {
    rows: { height, shift },
    pinch,
    /** The same without a gesture, around the middle of the visible part. */
    zoomTo(next: Step, middle: number) {
      scheduleOnUI(() => {
        'worklet'
        begin(middle)
        settle(next)
      })
    },
  }
}
