import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { CheckIcon } from '../glyphs/icons'
import { bouncy } from '../motion/motion'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { size } from '../tokens'

type Props = {
  checked: boolean
  onToggle(): void
  label: string
  testID?: string
}

/** Without it the tick would shrink past nothing and show again. */
const untick = { damping: 28, stiffness: 360, mass: 1, overshootClamping: true }

/** A round box whose tick springs in and shrinks away. */
export function Checkbox({ checked, onToggle, label, testID }: Props) {
  const { color } = useTheme()
  const box = checked
    ? { backgroundColor: color.accent, borderWidth: 0 }
    : { borderColor: color.tertiary, borderWidth: 1.5 }
  return (
    <PlainPressable
      target="still"
      onPress={onToggle}
      role="checkbox"
      aria-checked={checked}
      aria-label={label}
      testID={testID}
      style={[styles.box, box]}
    >
      <Animated.View style={useTickStyle(checked)}>
        <CheckIcon color={color.onAccent} size={14} />
      </Animated.View>
    </PlainPressable>
  )
}

function useTickStyle(checked: boolean) {
  const reduced = useReducedMotion()
  const shown = checked ? 1 : 0
  const tick = useSharedValue(shown)
  useEffect(() => {
    tick.set(reduced ? shown : withSpring(shown, checked ? bouncy : untick))
  }, [tick, checked, shown, reduced])
  return useAnimatedStyle(() => {
    const grown = Math.max(0, tick.get())
    return { opacity: grown, transform: [{ scale: grown }] }
  })
}

const styles = StyleSheet.create({
  box: {
    width: size.check,
    height: size.check,
    borderRadius: size.check / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
