import { useEffect } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { CheckIcon } from '../glyphs/icons'
import { bouncy } from '../motion/motion'
import { pressWithSpace } from '../motion/pressWithSpace'
import type { DesignTheme } from '../theme/designTheme'
import { size } from '../tokens'

type Props = {
  theme: DesignTheme
  checked: boolean
  onToggle(): void
  label: string
  testID?: string
}

/** Without it the tick would shrink past nothing and show again. */
const untick = { damping: 28, stiffness: 360, mass: 1, overshootClamping: true }

/** A round box whose tick springs in and shrinks away. */
export function Checkbox({ theme, checked, onToggle, label, testID }: Props) {
  const { color } = theme
  const box = checked
    ? { backgroundColor: color.accent, borderWidth: 0 }
    : { borderColor: color.tertiary, borderWidth: 1.5 }
  return (
    <Pressable
      onPress={onToggle}
      onKeyDown={pressWithSpace(onToggle)}
      role="checkbox"
      aria-checked={checked}
      aria-label={label}
      testID={testID}
      hitSlop={(44 - size.check) / 2}
      style={[styles.box, box]}
    >
      <Animated.View style={useTickStyle(checked)}>
        <CheckIcon color={color.accentOn} size={14} />
      </Animated.View>
    </Pressable>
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
