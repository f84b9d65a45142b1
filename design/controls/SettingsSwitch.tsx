import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { EASING_BEZIERS } from '../motion/motion'
import { PlainPressable } from '../motion/PlainPressable'
import { stateFlipDurationMs } from '../motion/stateFlip'
import { useReducedMotion } from '../motion/useReducedMotion'
import { useTheme } from '../theme/useTheme'
import { switchPaint } from './switchPaint'

const SETTINGS_SWITCH = {
  width: 51,
  height: 31,
  knob: 27,
  border: 1,
  /** The gap between the track's border and the knob. */
  knobEdge: 1,
  travel: 20,
  durationMs: 160,
}

type Props = {
  value: boolean
  onValueChange(value: boolean): void
  accessibilityLabel?: string
  disabled?: boolean
  /** The value isn't known yet. */
  indeterminate?: boolean
  testID?: string
}

/** A controlled switch: tapping it only calls `onValueChange`. */
export function SettingsSwitch({ value, onValueChange, testID, ...props }: Props) {
  const theme = useTheme()
  const { disabled = false, indeterminate = false } = props
  const isInert = disabled || indeterminate
  const knob = useKnobStyle(indeterminate ? 0.5 : value ? 1 : 0)
  const flip = () => onValueChange(!value)
  const paint = switchPaint({ isOn: value && !indeterminate, isDisabled: disabled }, theme)
  return (
    <PlainPressable
      target="still"
      onPress={flip}
      disabled={isInert}
      role="switch"
      aria-checked={indeterminate ? 'mixed' : value}
      aria-disabled={isInert}
      aria-label={props.accessibilityLabel}
      testID={testID}
      style={styles.target}
    >
      <View
        testID={testID && `${testID}-track`}
        style={[styles.track, { backgroundColor: paint.track, borderColor: paint.edge }]}
      >
        <Animated.View style={[styles.knob, { backgroundColor: paint.knob }, knob]} />
      </View>
    </PlainPressable>
  )
}

function useKnobStyle(position: number) {
  const reduced = useReducedMotion()
  const progress = useSharedValue(position)
  useEffect(() => {
    const duration = stateFlipDurationMs(SETTINGS_SWITCH.durationMs, reduced)
    const easing = Easing.bezier(...EASING_BEZIERS.easeOut)
    progress.set(duration === 0 ? position : withTiming(position, { duration, easing }))
  }, [position, progress, reduced])
  return useAnimatedStyle(() => ({
    transform: [{ translateX: progress.get() * SETTINGS_SWITCH.travel }],
  }))
}

const { width, height, border, knob, knobEdge } = SETTINGS_SWITCH

const styles = StyleSheet.create({
  target: { alignSelf: 'center', borderRadius: height / 2 },
  track: { width, height, borderWidth: border, borderRadius: height / 2 },
  knob: {
    position: 'absolute',
    top: knobEdge,
    left: knobEdge,
    width: knob,
    height: knob,
    borderRadius: knob / 2,
  },
})
