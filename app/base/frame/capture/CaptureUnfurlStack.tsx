import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { type CaptureDoor, captureGlyphs } from './captureDoors'
import { unfurledDoor } from './unfurl'

type Props = {
  doors: CaptureDoor[]
  progress: SharedValue<number>
  onChoose(door: CaptureDoor): void
}

export function CaptureUnfurlStack({ doors, progress, onChoose }: Props) {
  return (
    <View style={styles.stack}>
      {doors.map((door, index) => (
        <UnfurlDoor
          key={door.key}
          door={door}
          slot={{ index, count: doors.length }}
          progress={progress}
          onPress={() => onChoose(door)}
        />
      ))}
    </View>
  )
}

type DoorProps = {
  door: CaptureDoor
  slot: { index: number; count: number }
  progress: SharedValue<number>
  onPress(): void
}

function UnfurlDoor({ door, slot, progress, onPress }: DoorProps) {
  const { color, sheet } = useTheme()
  const reduced = useReducedMotion()
  const { index, count } = slot
  const unfurling = useAnimatedStyle(() => {
    const { opacity, translateY, scale } = unfurledDoor(progress.get(), { index, count, reduced })
    return { opacity, transform: [{ translateY }, { scale }] }
  })
  const surface = [sheet.shadow, { backgroundColor: sheet.backgroundColor }]
  const Drawing = captureGlyphs[door.key]
  return (
    <Animated.View style={unfurling}>
      <PlainPressable
        target="chip"
        aria-label={door.spokenLabel}
        testID={`capture-unfurl-${door.key}`}
        onPress={onPress}
        style={styles.door}
      >
        <View style={[styles.label, surface]}>
          <AppText type="subhead">{door.label}</AppText>
        </View>
        <View style={[styles.circle, surface]}>
          <Drawing color={color.accent} size={icon.tool} />
        </View>
      </PlainPressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  stack: { flexDirection: 'column-reverse', alignItems: 'flex-end', gap: space.s3 },
  door: { flexDirection: 'row', alignItems: 'center', gap: space.s3, borderRadius: radius.pill },
  label: {
    paddingHorizontal: space.s4,
    paddingVertical: space.s2,
    borderRadius: radius.pill,
  },
  // Centred above the capture button.
  circle: {
    width: size.button,
    height: size.button,
    borderRadius: size.button / 2,
    marginRight: (size.capture - size.button) / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
