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
  asksForYear,
  heldHeight,
  nearestStep,
  type Step,
  type StepHeights,
  settledStep,
} from './monthZoom'

const SETTLE = { duration: 240, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

/** Where the weeks are drawn while the zoom changes their height. */
export type ZoomedRows = {
  /** Of every week. */
  height: SharedValue<number>
  /** Moves all rows, so that what is under the fingers stays there. */
  shift: Readonly<SharedValue<number>>
}

/** The spot that the fingers hold, and where on the screen they are. */
type Hold = { y: number; spot: Spot; from: Step; startHeight: number; askedYear: boolean }

type Options = {
  list: AnimatedRef<Animated.ScrollView>
  scroll: SharedValue<number>
  heights: StepHeights
  nameHeight: number
  step: Step
  /** All looks have to be there, for whatever comes into view. */
  onBegin(): void
  /** `y` is where the list then stands, once it is as long as that needs. */
  onSettle(step: Step, y: number): void
  onYear(): void
}

/** Weeks grow between two fingers until they rest at one of the three steps. */
export function useMonthZoom({ list, scroll, heights, nameHeight, step, ...tell }: Options) {
  const { onBegin, onSettle, onYear } = tell
  const reduced = useReducedMotion()
  const height = useSharedValue(heights[step])
  const hold = useSharedValue<Hold | null>(null)
  /** The height that the fingers ask for: with reduced motion nothing follows them. */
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
      // Not before the list is that long, or it couldn't scroll far enough.
      requestAnimationFrame(() => rest(next))
      return
    }
    height.set(
      withTiming(heights[next], SETTLE, (isDone) => {
        // Fingers that take hold again settle it themselves.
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
      const asksNow = !held.askedYear && asksForYear(held.from, scale)
      if (asksNow) scheduleOnRN(onYear)
      hold.set({ ...held, y: reduced ? held.y : y, askedYear: held.askedYear || asksNow })
      asked.set(heldHeight(held.startHeight * scale, heights))
      if (!reduced) height.set(asked.get())
    },
    onEnd(speed) {
      'worklet'
      const held = hold.get()
      if (held !== null)
        settle(settledStep({ from: held.from, height: asked.get(), speed }, heights))
    },
  }

  return {
    rows: { height, shift },
    pinch,
    /** The same without fingers, around the middle of what is in view. */
    zoomTo(next: Step, middle: number) {
      scheduleOnUI(() => {
        'worklet'
        begin(middle)
        settle(next)
      })
    },
  }
}
