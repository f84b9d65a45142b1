import { useEffect, useState } from 'react'
import { type LayoutRectangle, StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { EASING_BEZIERS } from '../motion/motion'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { radius } from '../tokens'
import { AppText } from '../type/AppText'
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

type Frame = Pick<LayoutRectangle, 'x' | 'width'>

/** Switches between the views of one screen; a tinted pill slides under the chosen one. */
export function ViewSwitcher<Value extends string>(props: Props<Value>) {
  const { segments, value, onSelect, accessibilityLabel, testID } = props
  const { surface, accent } = useResolvedTheme()
  const [frames, setFrames] = useState<Readonly<Record<string, Frame>>>({})
  const pill = usePillStyle(frames[value])
  return (
    <View
      role="tablist"
      aria-label={accessibilityLabel}
      testID={testID}
      style={[styles.switcher, { backgroundColor: surface.sunken }]}
    >
      <Animated.View style={[styles.pill, { backgroundColor: accent.tint }, pill]} />
      {segments.map((segment) => (
        <SwitcherSegment
          key={segment.value}
          {...segment}
          chosen={segment.value === value}
          measured={segment.value in frames}
          onPress={() => onSelect(segment.value)}
          onMeasure={(frame) => setFrames((known) => ({ ...known, [segment.value]: frame }))}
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
  onMeasure(frame: Frame): void
  testID?: string
}

function SwitcherSegment({ label, chosen, measured, onPress, onMeasure, ...rest }: SegmentProps) {
  const { text, accent } = useResolvedTheme()
  // Until the pill knows where to stand, the chosen segment shows the choice by itself.
  const ownTint = chosen && !measured && { backgroundColor: accent.tint }
  return (
    <FeedbackPressable
      target="chip"
      haptic="chipToggle"
      onPress={onPress}
      onLayout={({ nativeEvent }) => onMeasure(nativeEvent.layout)}
      role="tab"
      aria-selected={chosen}
      aria-label={rest.accessibilityLabel ?? label}
      testID={rest.testID}
      hitSlop={{ top: 10, bottom: 10 }}
      style={[styles.segment, ownTint]}
    >
      <AppText style={[styles.label, { color: chosen ? accent.primary : text.secondary }]}>
        {label}
      </AppText>
    </FeedbackPressable>
  )
}

/** Places the pill at once the first time, and slides it from then on. */
function usePillStyle(chosen: Frame | undefined) {
  const reduced = useReducedMotion()
  const x = useSharedValue(0)
  const width = useSharedValue(0)
  useEffect(() => {
    if (!chosen) return
    const still = reduced || width.get() === 0
    const slide = { duration: still ? 0 : 200, easing: Easing.bezier(...EASING_BEZIERS.easeInOut) }
    x.set(withTiming(chosen.x, slide))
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
  label: { ...textStyles.countEyebrow, textTransform: 'uppercase' },
})
