import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { WORKING_BREATH } from '../motion/motion'
import { PlainPressable } from '../motion/PlainPressable'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'

type Props = {
  label: string
  /** A promise keeps the button busy until it settles. */
  onPress(): unknown
  color: string
  minHeight?: number
  accessibilityLabel?: string
  testID?: string
}

/** The one thing to do about a message, such as "Undo". */
export function MessageAction({ label, onPress, color, minHeight = 44, ...props }: Props) {
  const [isBusy, setIsBusy] = useState(false)
  const breathing = useBreath(isBusy)

  const run = async () => {
    setIsBusy(true)
    try {
      await onPress()
    } catch {
      // Whoever shows the message tells of the failure and leaves the button to try again.
    } finally {
      setIsBusy(false)
    }
  }
  return (
    <PlainPressable
      target="chip"
      haptic="messageAction"
      onPress={run}
      disabled={isBusy}
      aria-label={props.accessibilityLabel ?? label}
      aria-busy={isBusy}
      testID={props.testID}
      style={[styles.target, { minHeight, outlineColor: color }]}
    >
      <Animated.View style={breathing}>
        <AppText style={[styles.label, { color }]}>{label}</AppText>
      </Animated.View>
    </PlainPressable>
  )
}

/** Also with reduced motion: nothing else tells that the work still runs. */
function useBreath(isBusy: boolean) {
  const opacity = useSharedValue(1)
  useEffect(() => {
    if (!isBusy) return
    const half = { duration: WORKING_BREATH.halfMs, easing: Easing.inOut(Easing.quad) }
    const sink = withTiming(WORKING_BREATH.floor, { ...half, reduceMotion: ReduceMotion.Never })
    opacity.set(withRepeat(sink, -1, true, undefined, ReduceMotion.Never))
    return () => {
      cancelAnimation(opacity)
      opacity.set(withTiming(1, { duration: 120 }))
    }
  }, [isBusy, opacity])
  return useAnimatedStyle(() => ({ opacity: opacity.get() }))
}

const styles = StyleSheet.create({
  target: { minWidth: 44, alignItems: 'flex-end', justifyContent: 'center' },
  label: {
    fontFamily: families.sansSemiBold,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: trackingPx(15),
  },
})
