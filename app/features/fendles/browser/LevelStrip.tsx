import { clipped } from '@fendles/app/base/frame/chrome/clipped'
import type { FendleId } from '@fendles/core/ids/recordId'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

type Props = LevelNavigation & {
  width: number
  renderLevel(parentId: FendleId | null, isInteractive: boolean): ReactNode
}

/** The visible level of the fendle tree. While it slides, neighbouring levels are drawn beside it. */
export function LevelStrip({ width, renderLevel, ...navigation }: Props) {
  const { panes, gesture, sliding } = useLevelSlide(navigation, width)
  return (
    <GestureDetector gesture={gesture}>
      <View style={styles.window}>
        <Animated.View style={[styles.strip, sliding]}>
          {panes.map(({ parentId, position }) => {
            const isInteractive = parentId === navigation.shown
            return (
              <View
                key={parentId ?? 'top'}
                {...(!isInteractive && untouchable)}
                style={[styles.pane, { width, left: position * width }]}
              >
                {renderLevel(parentId, isInteractive)}
              </View>
            )
          })}
        </Animated.View>
      </View>
    </GestureDetector>
  )
}

/**
 * Each level is identified by the fendle whose children it shows. Null is the top level, and undefined means that
 * there is no level.
 */
type LevelNavigation = {
  back: string | null | undefined
  shown: FendleId | null
  forward: string | undefined
  /** Deeper levels slide in from the right. */
  depth: number
  onBack(): void
  onForward(): void
}

const SLIDE = { duration: 260, easing: Easing.bezier(0.22, 1, 0.36, 1) }
/**
 * A swipe changes the level if it covers more than `share` of the width, or ends faster than
 * `speed` in points per second.
 */
const RELEASE = { share: 0.35, speed: 500 }

function useLevelSlide(
  { back, shown, forward, depth, ...callbacks }: LevelNavigation,
  width: number,
) {
  const [before, setSlide] = useState<Slide>({ shown, depth, position: 0, beside: [] })
  const slide = before.shown === shown ? before : slideTo(before, { shown, depth })
  if (slide !== before) setSlide(slide)
  const { position, beside } = slide

  /** How far the levels are scrolled sideways, counted in levels. */
  const x = useSharedValue(0)
  const reduced = useReducedMotion()
  const animateTo = (target: number) => {
    'worklet'
    const motion = reduced ? { duration: 0 } : SLIDE
    const arriving = withTiming(target, motion, (isDone) => {
      if (isDone) scheduleOnRN(setSlide, atRest)
    })
    x.set(arriving)
  }
  const follow = useEffectEvent(animateTo)
  useEffect(() => follow(position), [position])

  const drawNeighbours = () => {
    const neighbours = [
      { parentId: back, position: position - 1 },
      { parentId: forward, position: position + 1 },
    ]
    setSlide({ ...slide, beside: neighbours.filter(isLevel) })
  }
  const gesture = usePanGesture({
    // Without this, browsers wouldn't scroll the levels vertically by touch. As a prop of
    // `GestureDetector`, it would be lost after the first render.
    // @ts-expect-error: this option only exists in browsers.
    touchAction: 'pan-y',
    activeOffsetX: [-14, 14],
    failOffsetY: [-12, 12],
    onActivate: () => scheduleOnRN(drawNeighbours),
    onUpdate: ({ translationX }) => {
      const hasLevel = (translationX > 0 ? back : forward) !== undefined
      // If there is no level in this direction, the current one hardly follows the finger.
      x.set(position - (hasLevel ? translationX : translationX / 6) / width)
    },
    onDeactivate: ({ translationX, velocityX, canceled }) => {
      const hasLevel = (translationX > 0 ? back : forward) !== undefined
      const isFar = Math.abs(translationX) > RELEASE.share * width
      const isFast = Math.abs(velocityX) > RELEASE.speed && velocityX * translationX > 0
      if (canceled || !hasLevel || !(isFar || isFast)) animateTo(position)
      else scheduleOnRN(translationX > 0 ? callbacks.onBack : callbacks.onForward)
    },
  })
  const sliding = useAnimatedStyle(() => ({ transform: [{ translateX: -x.get() * width }] }))
  return { panes: [{ parentId: shown, position }, ...beside], gesture, sliding }
}

type Pane = { parentId: FendleId | null; position: number }

type Slide = Pick<LevelNavigation, 'shown' | 'depth'> & {
  /** The horizontal offset of the visible level, in multiples of the level's width. */
  position: number
  /** The neighbouring levels. They are only drawn while they can be seen, because drawing a level is slow. */
  beside: Pane[]
}

function slideTo(from: Slide, to: Pick<Slide, 'shown' | 'depth'>): Slide {
  const position = from.position + (to.depth < from.depth ? -1 : 1)
  return { ...to, position, beside: [{ parentId: from.shown, position: from.position }] }
}

const atRest = (slide: Slide): Slide => (slide.beside.length > 0 ? { ...slide, beside: [] } : slide)

const isLevel = (pane: { parentId: string | null | undefined }): pane is Pane =>
  pane.parentId !== undefined

const styles = StyleSheet.create({
  window: { flex: 1, ...clipped },
  strip: { flex: 1 },
  pane: { position: 'absolute', top: 0, bottom: 0 },
})
