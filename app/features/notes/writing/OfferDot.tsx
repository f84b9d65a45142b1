import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  FadeIn,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { CAPSULE_TIMING } from './capsuleStep'

/** A dot on the AI button, shown until the person has seen the text that the server offers to add to the note. */
export function OfferDot({ hasRing }: { hasRing: boolean }) {
  const { accent, ground } = useTheme().color
  const grown = useSharedValue(1)
  useEffect(() => {
    if (!hasRing) return
    grown.set(0)
    const timing = { duration: CAPSULE_TIMING.ringMs, easing: Easing.out(Easing.cubic) }
    grown.set(withTiming(1, timing))
  }, [grown, hasRing])
  // Grows from the size of the dot, 8 points, to its own size of 22.
  const ring = useAnimatedStyle(() => ({
    opacity: 0.3 * (1 - grown.get()),
    transform: [{ scale: 8 / 22 + (1 - 8 / 22) * grown.get() }],
  }))
  return (
    <Animated.View entering={FadeIn.duration(200)} style={styles.place} aria-hidden>
      <Animated.View style={[styles.ring, { borderColor: accent }, ring]} />
      <View style={[styles.dot, { backgroundColor: accent, borderColor: ground }]} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    top: -3,
    right: -5,
    width: 12,
    height: 12,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  dot: { width: 12, height: 12, borderRadius: 6, borderWidth: 2 },
  ring: { position: 'absolute', width: 22, height: 22, borderRadius: 11, borderWidth: 1.5 },
})
