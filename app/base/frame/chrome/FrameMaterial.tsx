import { StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { FrameChrome } from './frameChrome'
import { raised } from './raised'
import { useMaterial } from './useMaterial'

const FADE_HEIGHT = 16
const OPAQUE_AFTER = 24

type Props = { chrome: FrameChrome; hidden: SharedValue<number>; titleRowHeight: number }

/** The header's background. Transparent until content scrolls behind the header. */
export function FrameMaterial({ chrome, hidden, titleRowHeight }: Props) {
  const material = useMaterial(FADE_HEIGHT)
  const showing = useAnimatedStyle(() => ({
    opacity: Math.max(0, Math.min(1, chrome.scroll.get().y / OPAQUE_AFTER)),
    ...raised(titleRowHeight * hidden.get()),
  }))
  return <Animated.View testID="header-material" style={[styles.place, material, showing]} />
}

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    bottom: -FADE_HEIGHT,
    pointerEvents: 'none',
  },
})
