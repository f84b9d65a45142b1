import { type Ref, useEffect } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { EASING_BEZIERS } from '../motion/motion'
import { PlainPressable } from '../motion/PlainPressable'
import { useReducedMotion } from '../motion/useReducedMotion'
import { type Frame, useFrames } from '../tabs/useFrames'
import { useTheme } from '../theme/useTheme'
import { radius } from '../tokens'
import { AppText } from '../type/AppText'
import { MAX_FONT_SIZE_MULTIPLIER } from '../type/typeScale'
import { textStyles } from '../type/typography'

type Segment<Value extends string> = {
  value: Value
  label: string
  accessibilityLabel?: string
}

type Props<Value extends string> = {
  segments: readonly Segment<Value>[]
  value: Value
  onSelect(value: Value): void
  accessibilityLabel: string
  testID?: string
}

export function ViewSwitcher<Value extends string>(props: Props<Value>) {
  const { segments, value, onSelect, accessibilityLabel, testID } = props
  const { color } = useTheme()
  const { frames, measure, childRef } = useFrames(segments.map((segment) => segment.value))
  const index = segments.findIndex((segment) => segment.value === value)
  const pill = usePillStyle(frames?.[index])
  return (
    <View
      role="tablist"
      aria-label={accessibilityLabel}
      testID={testID}
      onLayout={measure}
      style={[styles.switcher, { backgroundColor: color.well }]}
    >
      <Animated.View style={[styles.pill, { backgroundColor: color.accentSoft }, pill]} />
      {segments.map((segment) => (
        <SwitcherSegment
          key={segment.value}
          {...segment}
          chosen={segment.value === value}
          measured={frames !== null}
          onPress={() => onSelect(segment.value)}
          onLayout={measure}
          ref={childRef(segment.value)}
          testID={testID && `${testID}-${segment.value}`}
        />
      ))}
    </View>
  )
}

type SegmentProps = Segment<string> & {
  chosen: boolean
  measured: boolean
  onPress(): void
  onLayout(): void
  ref: Ref<HostInstance>
  testID?: string
}

function SwitcherSegment(props: SegmentProps) {
  const { label, accessibilityLabel, chosen, measured, onPress, onLayout, ref, testID } = props
  const { color } = useTheme()
  // The sliding pill appears once the segments are measured. Until then, the selected segment has its own background.
  const ownTint = chosen && !measured && { backgroundColor: color.accentSoft }
  return (
    <PlainPressable
      target="chip"
      haptic="chipToggle"
      onPress={onPress}
      onLayout={onLayout}
      ref={ref}
      role="tab"
      aria-selected={chosen}
      aria-label={accessibilityLabel ?? label}
      testID={testID}
      style={[styles.segment, ownTint]}
    >
      <AppText
        // Larger text would leave too little space for what is next to the switcher.
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        style={[styles.label, { color: chosen ? color.accent : color.secondary }]}
      >
        {label}
      </AppText>
    </PlainPressable>
  )
}

/** Shows the pill without an animation at first, and slides it from then on. */
function usePillStyle(chosen: Frame | undefined) {
  const reduced = useReducedMotion()
  const x = useSharedValue(0)
  const width = useSharedValue(0)
  useEffect(() => {
    if (!chosen) return
    const still = reduced || width.get() === 0
    const slide = { duration: still ? 0 : 200, easing: Easing.bezier(...EASING_BEZIERS.easeInOut) }
    x.set(withTiming(chosen.left, slide))
    width.set(withTiming(chosen.width, slide))
  }, [chosen, reduced, x, width])
  return useAnimatedStyle(() => ({
    opacity: width.get() === 0 ? 0 : 1,
    width: width.get(),
    transform: [{ translateX: x.get() }],
  }))
}

const INSET = 2

const styles = StyleSheet.create({
  switcher: {
    flexDirection: 'row',
    alignItems: 'center',
    padding: INSET,
    borderRadius: radius.pill,
  },
  pill: {
    position: 'absolute',
    top: INSET,
    bottom: INSET,
    left: 0,
    borderRadius: radius.pill,
    pointerEvents: 'none',
  },
  segment: {
    minHeight: 24,
    justifyContent: 'center',
    paddingHorizontal: 9,
    borderRadius: radius.pill,
  },
  label: textStyles.capitalEyebrow,
})
