import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { haptic } from '@fendles/design/motion/haptics'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated, { interpolate, type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { CaptureDoor } from './captureDoors'

type Props = {
  isOpen: boolean
  progress: SharedValue<number>
  /** If there is only one option, the button opens it directly. */
  onlyDoor: CaptureDoor | undefined
  onPress(): void
}

export function CaptureFab({ isOpen, progress, onlyDoor, onPress }: Props) {
  const { color, sheet } = useTheme()
  const reduced = useReducedMotion()
  const turning = useAnimatedStyle(() => {
    // The plus turns into a cross. It rotates slightly too far and then back.
    const degrees = interpolate(progress.get(), [0, 0.75, 1], [0, 49, 45])
    return { transform: [{ rotate: `${reduced ? 45 * Math.round(progress.get()) : degrees}deg` }] }
  })
  const press = () => {
    haptic('captureUnfurl')
    onPress()
  }
  return (
    <SurfacePressable
      testID="capture-fab"
      aria-label={onlyDoor?.spokenLabel ?? (isOpen ? 'Close' : 'Add')}
      aria-expanded={onlyDoor ? undefined : isOpen}
      onPress={press}
      surface={(isPressed) => [
        styles.button,
        sheet.shadow,
        { backgroundColor: color.accent },
        isPressed && styles.pressed,
      ]}
    >
      <Animated.View style={turning}>
        <CapturePlusIcon color={color.onAccent} size={26} />
      </Animated.View>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: size.capture,
    height: size.capture,
    borderRadius: size.capture / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.88 },
})
