import { clipped } from '@fendles/app/base/frame/chrome/clipped'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

type Travel = { translationX: number; velocityX: number; canceled?: boolean }
type Page = { key: string; content: ReactNode }

type Props = {
  pages: readonly Page[]
  index: number
  onTurn(index: number): void
}

const TURN = { duration: 220 }
/**
 * A swipe turns the page if it covers `share` of the width. It can be shorter if it ends faster than `speed`, in points
 * per second. A fast swipe that goes back at the end doesn't turn the page.
 */
const MIN_SWIPE = { share: 0.25, speed: 500 }
/** Distances that decide whether a movement is a horizontal swipe or vertical scrolling. */
const HORIZONTAL: [number, number] = [-16, 16]
const VERTICAL: [number, number] = [-12, 12]
/** How far people can pull beyond the first and the last page, as a share of the width. */
const BEYOND = 0.15

export function StepStrip({ pages, index, onTurn }: Props) {
  const [width, setWidth] = useState(0)
  const reduced = useReducedMotion()
  const position = useSharedValue(index)
  const from = useSharedValue(index)
  const last = pages.length - 1
  useEffect(() => {
    position.set(reduced ? index : withTiming(index, TURN))
  }, [index, reduced, position])

  const motion = {
    // Leaves vertical movements to the browser, which scrolls the step.
    touchAction: 'pan-y',
    activeOffsetX: HORIZONTAL,
    failOffsetY: VERTICAL,
    onActivate: () => {
      'worklet'
      from.set(position.get())
    },
    onUpdate: ({ translationX }: Travel) => {
      'worklet'
      const pulled = from.get() - translationX / Math.max(1, width)
      position.set(Math.min(last + BEYOND, Math.max(-BEYOND, pulled)))
    },
    onDeactivate: ({ translationX, velocityX, canceled }: Travel) => {
      'worklet'
      const isTurned =
        Math.abs(velocityX) > MIN_SWIPE.speed
          ? velocityX * translationX > 0
          : Math.abs(translationX) > width * MIN_SWIPE.share
      const next = index - Math.sign(translationX)
      if (!canceled && isTurned && next >= 0 && next <= last) scheduleOnRN(onTurn, next)
      else position.set(withTiming(index, TURN))
    },
  }
  const swipe = usePanGesture(motion)
  const moving = useAnimatedStyle(() => ({
    transform: [{ translateX: -position.get() * width }],
  }))
  return (
    <GestureDetector gesture={swipe}>
      <View
        style={styles.window}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      >
        <Animated.View style={[styles.strip, moving]}>
          {pages.map(({ key, content }, pageIndex) => (
            <View
              key={key}
              {...(pageIndex !== index && untouchable)}
              style={[styles.page, { left: `${pageIndex * 100}%` }]}
            >
              {Math.abs(pageIndex - index) <= 1 && content}
            </View>
          ))}
        </Animated.View>
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1, ...clipped },
  strip: { flex: 1 },
  page: { position: 'absolute', top: 0, bottom: 0, width: '100%' },
})
