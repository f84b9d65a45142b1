import { useEffect, useEffectEvent, useState } from 'react'
import {
  useExclusiveGestures,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
  useTapGesture,
} from 'react-native-gesture-handler'
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

const MAX_ZOOM = 4
/** A smaller change was probably not intended. */
const MIN_ZOOMED_SCALE = 1.05
const DOUBLE_TAP_ZOOM = 2.5
const SETTLE = { duration: 200 }
/** The distance in points, or speed in points per second, that closes the image. */
const CLOSING = { travel: 120, speed: 900 }
/** A drag that goes further sideways than this doesn't pull the image down. */
const SIDEWAYS: [number, number] = [-12, 12]
const MAX_TAP_TRAVEL = 10

type Travel = { translationX: number; translationY: number; velocityY: number; canceled?: boolean }
type Options = {
  isShown: boolean
  onZoom(isZoomed: boolean): void
  onClose(): void
}

export function usePictureMotion({ isShown, onZoom, onClose }: Options) {
  const [isZoomed, setZoomed] = useState(false)
  const scale = useSharedValue(1)
  /** The scale before the current pinch. */
  const settledScale = useSharedValue(1)
  const x = useSharedValue(0)
  const y = useSharedValue(0)
  const from = useSharedValue({ x: 0, y: 0 })

  function tellZoom(next: boolean): void {
    setZoomed(next)
    onZoom(next)
  }

  function settle(next: number): void {
    'worklet'
    const size = next < MIN_ZOOMED_SCALE ? 1 : Math.min(next, MAX_ZOOM)
    if (size !== next || size !== scale.get()) scale.set(withTiming(size, SETTLE))
    settledScale.set(size)
    if (size === 1) {
      x.set(withTiming(0, SETTLE))
      y.set(withTiming(0, SETTLE))
    }
    scheduleOnRN(tellZoom, size > 1)
  }

  const fit = useEffectEvent(() => settle(1))
  const tellEnd = useEffectEvent(() => onZoom(false))
  // Resets the zoom when another page is shown, so that swiping changes pages again.
  useEffect(() => {
    if (isZoomed && !isShown) fit()
  }, [isZoomed, isShown])
  useEffect(() => (isZoomed ? () => tellEnd() : undefined), [isZoomed])

  // In browsers, sideways swipes change the page unless the image is zoomed. `touchAction` is set on each gesture,
  // because a value set on the detector is lost whenever a gesture changes.
  const touchAction = isZoomed ? 'none' : 'pan-x'
  const pinch = {
    touchAction,
    onUpdate: (event: { scale: number }) => {
      'worklet'
      scale.set(settledScale.get() * event.scale)
    },
    onDeactivate: () => {
      'worklet'
      settle(scale.get())
    },
  }
  const move = {
    touchAction,
    maxPointers: isZoomed ? 2 : 1,
    activeOffsetY: isZoomed ? undefined : 10,
    failOffsetX: isZoomed ? undefined : SIDEWAYS,
    onActivate: () => {
      'worklet'
      from.set({ x: x.get(), y: y.get() })
    },
    onUpdate: ({ translationX, translationY }: Travel) => {
      'worklet'
      if (settledScale.get() > 1) {
        x.set(from.get().x + translationX)
        y.set(from.get().y + translationY)
      } else {
        y.set(Math.max(0, translationY))
      }
    },
    onDeactivate: ({ translationY, velocityY, canceled }: Travel) => {
      'worklet'
      if (settledScale.get() > 1) return
      const isPulledOff = translationY > CLOSING.travel || velocityY > CLOSING.speed
      if (!canceled && isPulledOff) scheduleOnRN(onClose)
      else y.set(withTiming(0, SETTLE))
    },
  }
  const doubleTap = {
    touchAction,
    numberOfTaps: 2,
    maxDelay: 250,
    maxDistance: MAX_TAP_TRAVEL,
    onActivate: () => {
      'worklet'
      settle(settledScale.get() > 1 ? 1 : DOUBLE_TAP_ZOOM)
    },
  }
  const tap = {
    touchAction,
    maxDistance: MAX_TAP_TRAVEL,
    onActivate: () => {
      'worklet'
      if (settledScale.get() > 1) settle(1)
      else scheduleOnRN(onClose)
    },
  }
  const taps = useExclusiveGestures(useTapGesture(doubleTap), useTapGesture(tap))
  const gesture = useSimultaneousGestures(usePinchGesture(pinch), usePanGesture(move), taps)

  const moving = useAnimatedStyle(() => ({
    transform: [{ translateX: x.get() }, { translateY: y.get() }, { scale: scale.get() }],
  }))
  return { gesture, moving }
}
