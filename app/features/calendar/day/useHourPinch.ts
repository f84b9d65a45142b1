import { duration } from '@fendles/design/motion/motion'
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { Pinch } from '../PinchArea'
import { clampHourHeight, type DayLayout, drawnHoursOf, hoursAbove } from './dayLayout'

type Options = {
  layout: DayLayout
  /** The distance from the top of the pinched area to the first hour. */
  dayTop: number
  /**
   * Called if the gesture has changed the height. `moved` is how far to scroll down, so that the
   * point between the fingers stays in place.
   */
  onLand(change: { hourHeight: number; moved: number }): void
}

/**
 * Changes the height of the hours with a pinch, keeping the point between the fingers in place. During the gesture the
 * hours are only scaled. When it ends, `DayPane` draws the day again with the new height.
 */
export function useHourPinch({ layout, dayTop, onLand }: Options) {
  const { hourHeight } = layout
  const drawn = drawnHoursOf(layout)
  const live = useSharedValue(hourHeight)
  const above = useSharedValue(0)
  const pinch: Pinch = {
    onBegin(y) {
      'worklet'
      above.set(hoursAbove(drawn, hourHeight, y - dayTop))
    },
    onChange(scale) {
      'worklet'
      live.set(clampHourHeight(hourHeight * scale))
    },
    onEnd() {
      'worklet'
      const newHeight = Math.round(live.get())
      if (newHeight === hourHeight) {
        live.set(withTiming(hourHeight, { duration: duration.fadeOut }))
        return
      }
      live.set(newHeight)
      scheduleOnRN(onLand, { hourHeight: newHeight, moved: above.get() * (newHeight - hourHeight) })
    },
  }
  const scaledStyle = useAnimatedStyle(() => ({
    transform: [{ translateY: -above.get() * (live.get() - hourHeight) }],
  }))
  return { live, pinch, scaledStyle }
}
