import { AppText } from '@fendles/design'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { snappy } from '@fendles/design/motion/motion'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { type ReactNode, useLayoutEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import {
  GestureDetector,
  type PanGestureActiveEvent,
  usePanGesture,
} from 'react-native-gesture-handler'
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { ACTION_WIDTH, swipeActs } from './swipeActs'

type SwipeAction = Pick<HoldMenuAction, 'label' | 'destructive' | 'onPress'>

export type SwipeActions = {
  /** Revealed by swiping to the right. */
  atLeft?: SwipeAction
  /**
   * Revealed by swiping to the left. With `actsAtOnce`, a full swipe performs the action without a tap; use it only
   * for actions with Undo.
   */
  atRight?: SwipeAction & { actsAtOnce?: boolean }
}

type Props = SwipeActions & { id: string; children: ReactNode }

/** The row's menu must offer the same actions, for people who can't swipe. */
export function SwipeRow({ id, atLeft, atRight, children }: Props) {
  // The list reuses this component for other rows, so the id says which row was swiped.
  const [pulledId, setPulledId] = useState<string | null>(null)
  const isPulled = pulledId === id
  const shift = useSharedValue(0)
  const from = useSharedValue(0)
  // A layout effect: on a busy phone, a normal effect could run after the person has begun to swipe the new row, and
  // would move that row back.
  useLayoutEffect(() => {
    if (!isPulled) shift.set(0)
  }, [isPulled, shift])

  const close = () => {
    shift.set(withSpring(0, snappy, () => scheduleOnRN(setPulledId, null)))
  }
  const press = (action: SwipeAction) => () => {
    close()
    action.onPress()
  }
  // Created here, because the gesture runs on another thread, where `press` can't be called.
  const actAtOnce = atRight?.actsAtOnce && press(atRight)
  const pull = {
    // In browsers, this allows vertical scrolling that begins on a row. Set on the gesture, because the detector's own
    // option is lost after the first render.
    touchAction: 'pan-y',
    activeOffsetX: [-14, 14] as [number, number],
    failOffsetY: [-12, 12] as [number, number],
    onActivate: () => {
      'worklet'
      from.set(shift.get())
      scheduleOnRN(setPulledId, id)
    },
    onUpdate: ({ translationX }: PanGestureActiveEvent) => {
      'worklet'
      const [max, min] = [atLeft ? ACTION_WIDTH : 0, atRight ? -ACTION_WIDTH : 0]
      shift.set(Math.min(max, Math.max(min, from.get() + translationX)))
    },
    onDeactivate: ({ translationX, velocityX }: PanGestureActiveEvent) => {
      'worklet'
      if (actAtOnce && swipeActs({ translationX, velocityX })) {
        scheduleOnRN(actAtOnce)
        return
      }
      // Where the row would come to rest if it kept moving.
      const projected = shift.get() + velocityX / 10
      const isOpen = Math.abs(projected) > ACTION_WIDTH / 2 && projected * shift.get() > 0
      if (isOpen) shift.set(withSpring(Math.sign(projected) * ACTION_WIDTH, snappy))
      else scheduleOnRN(close)
    },
  }
  const follow = useAnimatedStyle(() => ({ transform: [{ translateX: shift.get() }] }))
  return (
    <GestureDetector gesture={usePanGesture(pull)}>
      <View style={styles.row}>
        {isPulled && atLeft && (
          <EdgeAction {...atLeft} onPress={press(atLeft)} from={-1} shift={shift} />
        )}
        {isPulled && atRight && (
          <EdgeAction {...atRight} onPress={press(atRight)} from={1} shift={shift} />
        )}
        <Animated.View style={follow}>
          {children}
          {isPulled && (
            <Pressable aria-label="Close" onPress={close} style={StyleSheet.absoluteFill} />
          )}
        </Animated.View>
      </View>
    </GestureDetector>
  )
}

type EdgeProps = SwipeAction & {
  from: -1 | 1
  shift: SharedValue<number>
}

/** Slides in next to the row. It can't wait behind the row, because rows are transparent. */
function EdgeAction({ label, destructive = false, onPress, from, shift }: EdgeProps) {
  const { danger, accent, onAccent, card } = useTheme().color
  const follow = useAnimatedStyle(() => ({
    transform: [{ translateX: from * ACTION_WIDTH + shift.get() }],
  }))
  return (
    <Animated.View style={[styles.edge, from === -1 ? styles.left : styles.right, follow]}>
      <PlainPressable
        target="still"
        onPress={onPress}
        testID={`swipe-${label}`}
        style={[styles.button, { backgroundColor: destructive ? danger : accent }]}
      >
        <AppText
          numberOfLines={2}
          color={destructive ? card : onAccent}
          style={[textStyles.denseRowTitle, styles.label]}
        >
          {label}
        </AppText>
      </PlainPressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  row: { overflow: 'hidden' },
  edge: { position: 'absolute', top: 0, bottom: 0, width: ACTION_WIDTH },
  left: { left: 0 },
  right: { right: 0 },
  button: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.s2,
    borderRadius: 0,
  },
  label: { textAlign: 'center' },
})
