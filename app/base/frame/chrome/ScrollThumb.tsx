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
import type { ScrollState } from './frameHide'
import { useFrameInsets } from './useFrameInsets'

const LINGER_MS = 900
const FADE_MS = 200
/** How far from the edge of the screen the thumb can be grabbed. */
const REACH = 24

type Props = {
  onScrollTo(offset: number): void
  scrollLabel?(): string | null
}

export function ScrollThumb({ onScrollTo, scrollLabel }: Props) {
  const theme = useTheme()
  const { scroll } = useNearestFrame()
  const { pinnedTop, bottom } = useFrameInsets()
  const { height: windowHeight } = useWindowDimensions()
  const track = { top: pinnedTop + space.s2, height: windowHeight - pinnedTop - bottom - space.s2 }
  const [label, setLabel] = useState<string | null>(null)
  const opacity = useSharedValue(0)
  const isGrabbed = useSharedValue(false)
  const grabbedAt = useSharedValue(0)

  useAnimatedReaction(
    () => scroll.get().y,
    (y, before) => {
      if (before === null || y === before) return
      opacity.set(1)
      if (!isGrabbed.get()) opacity.set(withDelay(LINGER_MS, withTiming(0, { duration: FADE_MS })))
    },
  )

  const goTo = (offset: number) => {
    onScrollTo(offset)
    // Waits a frame, so that the label describes the row that is now at the top.
    requestAnimationFrame(() => setLabel((isGrabbed.get() && scrollLabel?.()) || null))
  }
  const gesture = usePanGesture({
    onBegin: ({ absoluteY }) => grabbedAt.set(absoluteY - thumbTop(scroll.get(), track)),
    onActivate: () => {
      isGrabbed.set(true)
      opacity.set(1)
    },
    onUpdate: ({ absoluteY }) => {
      const top = absoluteY - grabbedAt.get()
      scheduleOnRN(goTo, offsetForThumb(top, scroll.get(), track))
    },
    onFinalize: () => {
      if (!isGrabbed.get()) return
      isGrabbed.set(false)
      opacity.set(withDelay(LINGER_MS, withTiming(0, { duration: FADE_MS })))
      scheduleOnRN(setLabel, null)
    },
  })

  const position = useAnimatedStyle(() => ({
    transform: [{ translateY: thumbTop(scroll.get(), track) }],
  }))
  const thumb = useAnimatedStyle(() => ({
    height: thumbHeight(scroll.get(), track),
    opacity: opacity.get(),
    pointerEvents: opacity.get() > 0.05 ? 'auto' : 'none',
  }))
  return (
    <>
      {/* The touch area isn't larger than the thumb, so that the list gets all other touches. */}
      <GestureDetector gesture={gesture}>
        <Animated.View aria-hidden testID="scroll-thumb" style={[styles.thumb, position, thumb]}>
          <View style={[styles.bar, { backgroundColor: theme.color.tertiary }]} />
        </Animated.View>
      </GestureDetector>
      {label !== null && (
        <Animated.View style={[styles.beside, position]}>
          <View style={[styles.bubble, cardSurface(theme)]}>
            <AppText style={textStyles.countEyebrow}>{label}</AppText>
          </View>
        </Animated.View>
      )}
    </>
  )
}

type Track = { top: number; height: number }

const MIN_HEIGHT = 44

/** Proportional to the visible part of the list, but large enough to grab. */
function thumbHeight({ contentHeight, viewportHeight }: ScrollState, track: Track): number {
  'worklet'
  const share = contentHeight > 0 ? viewportHeight / contentHeight : 1
  return Math.min(track.height, Math.max(MIN_HEIGHT, track.height * share))
}

function thumbTop(scroll: ScrollState, track: Track): number {
  'worklet'
  const range = scroll.contentHeight - scroll.viewportHeight
  const share = range > 0 ? Math.min(1, Math.max(0, scroll.y / range)) : 0
  return track.top + share * (track.height - thumbHeight(scroll, track))
}

function offsetForThumb(top: number, scroll: ScrollState, track: Track): number {
  'worklet'
  const room = track.height - thumbHeight(scroll, track)
  const share = room > 0 ? Math.min(1, Math.max(0, (top - track.top) / room)) : 0
  return share * Math.max(0, scroll.contentHeight - scroll.viewportHeight)
}

const styles = StyleSheet.create({
  thumb: { position: 'absolute', top: 0, right: 0, width: REACH, alignItems: 'flex-end' },
  bar: { flex: 1, width: 5, marginRight: 2, borderRadius: radius.pill },
  beside: { position: 'absolute', top: 0, right: REACH + space.s1, pointerEvents: 'none' },
  bubble: {
    minHeight: 32,
    maxWidth: 220,
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    borderRadius: radius.lg,
  },
})
