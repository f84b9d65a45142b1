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

/** A zoom in progress. `spot` is the place in the list between the fingers, and `y` where it is on the screen. */
type Zoom = { y: number; spot: Spot; from: Step; startHeight: number; hasOpenedYear: boolean }

type Options = {
  list: AnimatedRef<Animated.ScrollView>
  scroll: SharedValue<number>
  heights: StepHeights
  nameHeight: number
  step: Step
  /**
   * Called when a zoom begins. The weeks on and near the screen must then be drawn for all three
   * zoom steps, because the zoom fades between them.
   */
  onBegin(): void
  /** `y` is the final scroll position. The list may have to become longer before it can scroll there. */
  onSettle(step: Step, y: number): void
  onYear(): void
}

export function useMonthZoom({ list, scroll, heights, nameHeight, step, ...callbacks }: Options) {
  const { onBegin, onSettle, onYear } = callbacks
  const reduced = useReducedMotion()
  const height = useSharedValue(heights[step])
  const zoom = useSharedValue<Zoom | null>(null)
  /**
   * The week height that matches the distance between the fingers. With reduced motion, the weeks only change when the
   * gesture ends.
   */
  const pinchedHeight = useSharedValue(heights[step])
  const shift = useDerivedValue(() => {
    const current = zoom.get()
    if (current === null) return 0
    return current.y + scroll.get() - yOf(current.spot, { name: nameHeight, week: height.get() })
  })

  function finish(next: Step): void {
    'worklet'
    const current = zoom.get()
    if (current !== null) {
      const y = yOf(current.spot, { name: nameHeight, week: heights[next] }) - current.y
      scroll.set(Math.max(0, y))
      scrollTo(list, 0, Math.max(0, y), false)
    }
    zoom.set(null)
    scheduleOnRN(onSettle, next, scroll.get())
  }

  function settle(next: Step): void {
    'worklet'
    if (height.get() === heights[next]) {
      finish(next)
      return
    }
    if (reduced) {
      height.set(heights[next])
      // Wait until the list has its new length. Before that, it couldn't scroll far enough.
      requestAnimationFrame(() => finish(next))
      return
    }
    height.set(
      withTiming(heights[next], SETTLE, (isDone) => {
        // If a new pinch has interrupted the animation, the end of that pinch calls `finish`.
        if (isDone) finish(next)
      }),
    )
  }

  function begin(y: number): void {
    'worklet'
    cancelAnimation(height)
    const startHeight = height.get()
    const spot = spotAt(scroll.get() - shift.get() + y, { name: nameHeight, week: startHeight })
    pinchedHeight.set(startHeight)
    zoom.set({
      y,
      spot,
      from: nearestStep(startHeight, heights),
      startHeight,
      hasOpenedYear: false,
    })
    scheduleOnRN(onBegin)
  }

  const pinch: Pinch = {
    onBegin: begin,
    onChange(scale, y) {
      'worklet'
      const current = zoom.get()
      if (current === null) return
      const opensNow = !current.hasOpenedYear && opensYear(current.from, scale)
      if (opensNow) scheduleOnRN(onYear)
      zoom.set({
        ...current,
        y: reduced ? current.y : y,
        hasOpenedYear: current.hasOpenedYear || opensNow,
      })
      pinchedHeight.set(heightWhilePinching(current.startHeight * scale, heights))
      if (!reduced) height.set(pinchedHeight.get())
    },
    onEnd(speed) {
      'worklet'
      const current = zoom.get()
      if (current !== null)
        settle(stepAfterPinch({ from: current.from, height: pinchedHeight.get(), speed }, heights))
    },
  }

  return {
    rows: { height, shift },
    pinch,
    /** Zooms without a gesture. The row at `middle`, measured from the top of the visible list, stays in place. */
    zoomTo(next: Step, middle: number) {
      scheduleOnUI(() => {
        'worklet'
        begin(middle)
        settle(next)
      })
    },
  }
}
