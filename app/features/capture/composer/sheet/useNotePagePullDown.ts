import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useWindowDimensions } from 'react-native'
import { usePanGesture } from 'react-native-gesture-handler'
import { type SharedValue, useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { nearestRest, releaseSpeed } from './sheetDrag'
import { settleAt } from './sheetMotion'

type Options = {
  enabled: boolean
  slide: SharedValue<number>
  /** The page was pulled down far or fast enough to close it. `speed` is in points per second. */
  onThrown(speed: number): void
}

export function useNotePagePullDown({ enabled, slide, onThrown }: Options) {
  const { height } = useWindowDimensions()
  const reduced = useReducedMotion()
  const origin = useSharedValue(0)
  const movedAt = useSharedValue(0)
  return usePanGesture({
    enabled,
    activeOffsetY: 6,
    failOffsetX: [-20, 20],
    onActivate: ({ translationY }) => origin.set(slide.get() - translationY),
    onUpdate: ({ translationY }) => {
      slide.set(Math.max(0, origin.get() + translationY))
      movedAt.set(Date.now())
    },
    onDeactivate: ({ velocityY, canceled }) => {
      const speed = releaseSpeed(velocityY, Date.now() - movedAt.get())
      if (!canceled && nearestRest(slide.get(), speed, [0, height]) === height) {
        scheduleOnRN(onThrown, Math.max(0, speed))
        return
      }
      slide.set(settleAt(0, { speed, reduced }))
    },
  })
}
