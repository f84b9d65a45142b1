import { AppText } from '@fendles/design'
import { haptic } from '@fendles/design/motion/haptics'
import { EASING_BEZIERS, gentle, snappy } from '@fendles/design/motion/motion'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import {
  GestureDetector,
  type PanGestureActiveEvent,
  usePanGesture,
} from 'react-native-gesture-handler'
import Animated, {
  Easing,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { HINT_OFFSET, MIN_SWIPE, restingOffset, swipeOutcome } from './cardSwipe'
import { deckSlotAt } from './deckSlotAt'

export type Direction = 'left' | 'right'

type Props = {
  id: string
  /** How many cards are in front of this one. */
  depth: number
  /** The side to which the card leaves after a decision. Null while the card is undecided. */
  flownTo: Direction | null
  labels: Record<Direction, string>
  blocked: Record<Direction, boolean>
  onSwipe(to: Direction): void
  /** Must always be the same function, or the animation starts again. */
  onGone(id: string): void
  children: ReactNode
}

/** A swipe starts after this much horizontal movement, and is cancelled after this much vertical movement. */
const ACTIVE_OFFSET_X: [number, number] = [-16, 16]
const FAIL_OFFSET_Y: [number, number] = [-14, 14]

const FLIGHT = { duration: 260, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }
const NO_ANIMATION = { duration: 0 }
const MAX_TILT = 5

/**
 * A card of the deck. It stays mounted from the back of the deck until it has left the screen, so
 * that all of its movements are animated.
 */
export function DeckSlot({ id, depth, flownTo, onGone, children, ...swiping }: Props) {
  const { labels, blocked, onSwipe } = swiping
  const theme = useTheme()
  const reduced = useReducedMotion()
  const { width } = useWindowDimensions()
  const isFront = depth === 0 && flownTo === null
  const animatedDepth = useSharedValue(depth)
  const shift = useSharedValue(0)
  const isPastThreshold = useSharedValue(false)
  useEffect(() => {
    animatedDepth.set(reduced ? depth : withSpring(depth, gentle))
  }, [depth, reduced, animatedDepth])
  useEffect(() => {
    if (flownTo === null) {
      // Also moves the card back if its decision failed.
      moveBack(shift, reduced)
      return
    }
    const away = flownTo === 'right' ? width : -width
    const flight = reduced ? NO_ANIMATION : FLIGHT
    shift.set(withTiming(away, flight, (isFinished) => isFinished && scheduleOnRN(onGone, id)))
  }, [id, flownTo, reduced, width, shift, onGone])

  const swipe = {
    enabled: isFront,
    // Lets browsers scroll the page vertically when a touch begins on a card.
    touchAction: 'pan-y',
    activeOffsetX: ACTIVE_OFFSET_X,
    failOffsetY: FAIL_OFFSET_Y,
    onUpdate: ({ translationX }: PanGestureActiveEvent) => {
      'worklet'
      shift.set(translationX)
      const isPast = swipeOutcome(translationX) !== null
      if (isPast && !isPastThreshold.get()) scheduleOnRN(haptic, 'catchUpThreshold')
      isPastThreshold.set(isPast)
    },
    onDeactivate: ({ translationX, velocityX, ...event }: PanGestureActiveEvent) => {
      'worklet'
      isPastThreshold.set(false)
      const isCanceled = 'canceled' in event && event.canceled === true
      const outcome = swipeOutcome(restingOffset(translationX, velocityX))
      if (outcome && !isCanceled && !blocked[outcome]) scheduleOnRN(onSwipe, outcome)
      else moveBack(shift, reduced)
    },
  }
  const inDeck = useAnimatedStyle(() => {
    const { opacity, translateY, scale } = deckSlotAt(animatedDepth.get())
    return { opacity, transform: [{ translateY }, { scale }] }
  })
  const underFinger = useAnimatedStyle(() => ({
    transform: [
      { translateX: shift.get() },
      { rotate: `${(shift.get() / Math.max(1, width)) * MAX_TILT}deg` },
    ],
  }))
  const content = useAnimatedStyle(() => ({
    opacity: deckSlotAt(animatedDepth.get()).contentOpacity,
  }))
  const surface = [cardSurface(theme), { backgroundColor: theme.card.opaque }]
  return (
    <GestureDetector gesture={usePanGesture(swipe)}>
      <Animated.View
        {...(!isFront && untouchable)}
        testID={isFront ? 'front-card' : undefined}
        style={[styles.slot, !isFront && (flownTo ? styles.flown : styles.behind), inDeck]}
      >
        {isFront && <SwipeHint labels={labels} shift={shift} />}
        <Animated.View
          style={[styles.card, !isFront && !flownTo && styles.cut, surface, underFinger]}
        >
          <Animated.View style={[styles.content, content]}>{children}</Animated.View>
        </Animated.View>
      </Animated.View>
    </GestureDetector>
  )
}

function moveBack(shift: SharedValue<number>, reduced: boolean): void {
  'worklet'
  shift.set(reduced ? 0 : withSpring(0, snappy))
}

type SwipeHintProps = { labels: Props['labels']; shift: SharedValue<number> }

function SwipeHint({ labels, shift }: SwipeHintProps) {
  const { accent, secondary } = useTheme().color
  const right = useAnimatedStyle(() => ({ opacity: hintOpacity(shift.get()) }))
  const left = useAnimatedStyle(() => ({ opacity: hintOpacity(-shift.get()) }))
  return (
    <View aria-hidden style={styles.reveal}>
      <Animated.View style={right}>
        <AppText type="headline" color={accent}>
          {labels.right}
        </AppText>
      </Animated.View>
      <Animated.View style={left}>
        <AppText type="headline" color={secondary}>
          {labels.left}
        </AppText>
      </Animated.View>
    </View>
  )
}

/** The hint is fully visible once the card has moved far enough to be accepted or skipped. */
function hintOpacity(distance: number): number {
  'worklet'
  return Math.min(1, Math.max(0, (distance - HINT_OFFSET) / (MIN_SWIPE - HINT_OFFSET)))
}

const MIN_HEIGHT = 208

const styles = StyleSheet.create({
  slot: { transformOrigin: 'bottom' },
  behind: { position: 'absolute', top: 0, bottom: 0, left: 0, right: 0 },
  flown: { position: 'absolute', top: 0, left: 0, right: 0 },
  reveal: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: space.s5,
    right: space.s5,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  card: { minHeight: MIN_HEIGHT, borderRadius: radius.lg, padding: space.s5 },
  // Cards behind are cut off, because longer ones would stick out below the front card.
  cut: { flex: 1, minHeight: 0, overflow: 'hidden' },
  content: { flexGrow: 1 },
})
