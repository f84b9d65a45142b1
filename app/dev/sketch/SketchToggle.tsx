import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { StyleSheet } from 'react-native'
import Animated, {
  interpolateColor,
  useAnimatedStyle,
  useDerivedValue,
  withTiming,
} from 'react-native-reanimated'
import { useTheme } from './useTheme'

const TRAVEL = 19

type Props = {
  value: boolean
  onValueChange(value: boolean): void
  disabled?: boolean
  accessibilityLabel: string
}

export function SketchToggle({ value, onValueChange, disabled = false, ...props }: Props) {
  const { ink, blue, white, toggleTrackOff } = useTheme()
  const on = useDerivedValue(() => withTiming(value ? 1 : 0, { duration: 150 }))
  const track = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(on.get(), [0, 1], [toggleTrackOff, blue]),
  }))
  const knob = useAnimatedStyle(() => ({ transform: [{ translateX: on.get() * TRAVEL }] }))
  return (
    <PlainPressable
      target="still"
      role="switch"
      aria-checked={value}
      aria-disabled={disabled}
      aria-label={props.accessibilityLabel}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
      style={disabled && styles.disabled}
    >
      <Animated.View style={[styles.track, { borderColor: ink }, track]}>
        <Animated.View style={[styles.knob, { backgroundColor: white, borderColor: ink }, knob]} />
      </Animated.View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.5 },
  track: { width: 38, height: 21, borderRadius: 12, borderWidth: 1.5, justifyContent: 'center' },
  knob: { width: 15, height: 15, marginLeft: 0.5, borderRadius: 8, borderWidth: 1 },
})
