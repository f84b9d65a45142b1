import { duration } from '@fendles/design/motion/motion'
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { Pinch } from '../PinchArea'
import { clampHourHeight, type DayLayout, drawnHoursOf, hoursAbove } from './dayLayout'

type Options = {
  layout: DayLayout
  /** From the top of what is pinched. */
  dayTop: number
  /** The day is to be drawn with this height, and what was under the fingers `moved` further down. */
  onLand(landed: { hourHeight: number; moved: number }): void
}

/**
 * Hours grow between two fingers, and what lies under those stays there. Nothing is laid out until
 * they lift: then the day is drawn anew, so that it never shows both stretched and taller.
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
      const landed = Math.round(live.get())
      if (landed === hourHeight) {
        live.set(withTiming(hourHeight, { duration: duration.fadeOut }))
        return
      }
      live.set(landed)
      scheduleOnRN(onLand, { hourHeight: landed, moved: above.get() * (landed - hourHeight) })
    },
  }
  const held = useAnimatedStyle(() => ({
    transform: [{ translateY: -above.get() * (live.get() - hourHeight) }],
  }))
  return { live, pinch, held }
}
