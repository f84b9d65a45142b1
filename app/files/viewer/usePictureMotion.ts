import { useState } from 'react'
import {
  useExclusiveGestures,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
  useTapGesture,
} from 'react-native-gesture-handler'
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

const LARGEST = 4
/** Less than that was no wish to zoom. */
const ZOOMED = 1.05
const DOUBLE_TAP = 2.5
const SETTLE = { duration: 200 }
/** A pull by so many points, or at so many a second, closes the picture. */
const CLOSING = { travel: 120, speed: 900 }

type Options = { onZoom(isZoomed: boolean): void; onClose(): void }

/** How a picture follows the fingers. */
export function usePictureMotion({ onZoom, onClose }: Options) {
  const [isZoomed, setZoomed] = useState(false)
  const scale = useSharedValue(1)
  const saved = useSharedValue(1)
  const x = useSharedValue(0)
  const y = useSharedValue(0)
  const from = useSharedValue({ x: 0, y: 0 })

  function tellZoom(next: boolean): void {
    setZoomed(next)
    onZoom(next)
  }

  function settle(next: number): void {
    'worklet'
    const size = next < ZOOMED ? 1 : Math.min(next, LARGEST)
    if (size !== next || size !== scale.get()) scale.set(withTiming(size, SETTLE))
    saved.set(size)
    if (size === 1) {
      x.set(withTiming(0, SETTLE))
      y.set(withTiming(0, SETTLE))
    }
    scheduleOnRN(tellZoom, size > 1)
  }

  const pinch = usePinchGesture({
    onUpdate: (event) => scale.set(saved.get() * event.scale),
    onDeactivate: () => settle(scale.get()),
  })
  const move = usePanGesture({
    enabled: isZoomed,
    onActivate: () => from.set({ x: x.get(), y: y.get() }),
    onUpdate: ({ translationX, translationY }) => {
      x.set(from.get().x + translationX)
      y.set(from.get().y + translationY)
    },
  })
  const pull = usePanGesture({
    enabled: !isZoomed,
    activeOffsetY: 10,
    failOffsetX: [-12, 12],
    onUpdate: ({ translationY }) => y.set(Math.max(0, translationY)),
    onDeactivate: ({ translationY, velocityY, canceled }) => {
      const isPulledOff = translationY > CLOSING.travel || velocityY > CLOSING.speed
      if (!canceled && isPulledOff) scheduleOnRN(onClose)
      else y.set(withTiming(0, SETTLE))
    },
  })
  const doubleTap = useTapGesture({
    numberOfTaps: 2,
    maxDelay: 250,
    onActivate: () => settle(saved.get() > 1 ? 1 : DOUBLE_TAP),
  })
  const tap = useTapGesture({
    onActivate: () => {
      if (saved.get() > 1) settle(1)
      else scheduleOnRN(onClose)
    },
  })
  const taps = useExclusiveGestures(doubleTap, tap)

  const moving = useAnimatedStyle(() => ({
    transform: [{ translateX: x.get() }, { translateY: y.get() }, { scale: scale.get() }],
  }))
  return { gesture: useSimultaneousGestures(pinch, move, pull, taps), isZoomed, moving }
}
