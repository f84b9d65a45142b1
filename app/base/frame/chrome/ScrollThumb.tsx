import { AppText } from '@fendles/design'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import Animated, {
  useAnimatedReaction,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useNearestFrame } from './frameChrome'
import { offsetForThumb, thumbHeight, thumbTop } from './thumbPlace'
import { useFrameInsets } from './useFrameInsets'

const LINGER_MS = 900
const FADE_MS = 200
const REACH = 28

type Props = {
  onScrollTo(offset: number): void
  /** Says where in the list one is while the thumb is held. */
  scrollLabel?(): string | null
}

/** Shows beside a long list how far one has scrolled, and takes one anywhere in it. */
export function ScrollThumb({ onScrollTo, scrollLabel }: Props) {
  const theme = useTheme()
  const { scroll } = useNearestFrame()
  const { pinnedTop, bottom } = useFrameInsets()
  const { height: windowHeight } = useWindowDimensions()
  const track = { top: pinnedTop + space.s2, height: windowHeight - pinnedTop - bottom - space.s2 }
  const [label, setLabel] = useState<string | null>(null)
  const shown = useSharedValue(0)
  const held = useSharedValue(false)
  const grabbedAt = useSharedValue(0)

  useAnimatedReaction(
    () => scroll.get().y,
    (y, before) => {
      if (before === null || y === before) return
      shown.set(1)
      if (!held.get()) shown.set(withDelay(LINGER_MS, withTiming(0, { duration: FADE_MS })))
    },
  )

  const goTo = (offset: number) => {
    onScrollTo(offset)
    // The list knows its rows there once it has drawn them.
    requestAnimationFrame(() => setLabel((held.get() && scrollLabel?.()) || null))
  }
  const gesture = usePanGesture({
    minDistance: 0,
    onActivate: ({ y }) => {
      const top = thumbTop(scroll.get(), track) - track.top
      const height = thumbHeight(scroll.get(), track)
      // Beside the thumb, the finger takes it by its middle.
      grabbedAt.set(y >= top && y <= top + height ? y - top : height / 2)
      held.set(true)
      shown.set(1)
    },
    onUpdate: ({ y }) => {
      const top = track.top + y - grabbedAt.get()
      scheduleOnRN(goTo, offsetForThumb(top, scroll.get(), track))
    },
    onFinalize: () => {
      if (!held.get()) return
      held.set(false)
      shown.set(withDelay(LINGER_MS, withTiming(0, { duration: FADE_MS })))
      scheduleOnRN(setLabel, null)
    },
  })

  const strip = useAnimatedStyle(() => ({ pointerEvents: shown.get() > 0.05 ? 'auto' : 'none' }))
  const bar = useAnimatedStyle(() => ({
    opacity: shown.get(),
    height: thumbHeight(scroll.get(), track),
    transform: [{ translateY: thumbTop(scroll.get(), track) - track.top }],
  }))
  const beside = useAnimatedStyle(() => ({
    transform: [{ translateY: thumbTop(scroll.get(), track) }],
  }))
  return (
    <>
      <GestureDetector gesture={gesture}>
        <Animated.View
          aria-hidden
          testID="scroll-thumb"
          style={[styles.strip, { top: track.top, height: track.height }, strip]}
        >
          <Animated.View style={[styles.bar, { backgroundColor: theme.color.tertiary }, bar]} />
        </Animated.View>
      </GestureDetector>
      {label !== null && (
        <Animated.View style={[styles.beside, beside]}>
          <View style={[styles.bubble, cardSurface(theme)]}>
            <AppText style={textStyles.countEyebrow}>{label}</AppText>
          </View>
        </Animated.View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  strip: { position: 'absolute', right: 0, width: REACH, alignItems: 'flex-end' },
  bar: { width: 5, marginRight: 2, borderRadius: radius.pill },
  beside: { position: 'absolute', top: 0, right: REACH + space.s1, pointerEvents: 'none' },
  bubble: {
    minHeight: 32,
    maxWidth: 220,
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    borderRadius: radius.lg,
  },
})
