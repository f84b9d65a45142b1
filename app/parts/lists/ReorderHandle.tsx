import { withAlpha } from '@fendles/design/colour/colourText'
import { GripIcon } from '@fendles/design/glyphs/icons'
import { haptic } from '@fendles/design/motion/haptics'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, ringInside, size, space } from '@fendles/design/tokens'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import { scheduleOnRN } from 'react-native-worklets'
import { stepWithKeys } from './stepWithKeys'

type Props = {
  title: string
  /** Counts only the rows that can be reordered together. */
  place: { index: number; count: number }
  onLift(): void
  /** `offset` is how far the finger has moved down, in points. */
  onDrag(offset: number): void
  onDrop(): void
  /** For the keyboard and screen readers. */
  onStep(step: 1 | -1): void
}

export function ReorderHandle({ title, place, onLift, onDrag, onDrop, onStep }: Props) {
  const lift = () => {
    haptic('rowLift')
    onLift()
  }
  const drop = (isCanceled: boolean) => {
    // The gesture was cancelled, for example by a phone call, so the row returns to its place.
    if (isCanceled) onDrag(0)
    haptic('rowDrop')
    onDrop()
  }
  const gesture = usePanGesture({
    minDistance: 0,
    onActivate: () => scheduleOnRN(lift),
    onUpdate: ({ translationY }) => scheduleOnRN(onDrag, translationY),
    onFinalize: ({ canceled }) => scheduleOnRN(drop, canceled),
  })
  const number = place.index + 1
  return (
    <GestureDetector gesture={gesture}>
      <HandleGrip
        {...stepWithKeys(onStep)}
        accessible
        // With `role="slider"`, VoiceOver would ignore swipes up and down.
        accessibilityRole="adjustable"
        aria-label={`Move ${title}`}
        aria-valuemin={1}
        aria-valuemax={place.count}
        aria-valuenow={number}
        aria-valuetext={`${number} of ${place.count}`}
        accessibilityActions={MOVES}
        onAccessibilityAction={({ nativeEvent }) =>
          onStep(nativeEvent.actionName === 'increment' ? -1 : 1)
        }
      />
    </GestureDetector>
  )
}

const MOVES = [
  { name: 'increment', label: 'Move up' },
  { name: 'decrement', label: 'Move down' },
]

/** The dragged copy of a row shows the grip too, so that its text keeps the same width. */
export function HandleGrip(props: ViewProps) {
  return (
    <View {...props} style={styles.grip}>
      <GripIcon color={withAlpha(useTheme().color.tertiary, 0.6)} size={icon.mark} />
    </View>
  )
}

const styles = StyleSheet.create({
  grip: {
    height: layout.rowDense,
    width: size.control,
    // Extends the touch area without moving the icon from the edge.
    marginRight: -space.s3,
    alignItems: 'center',
    justifyContent: 'center',
    ...ringInside,
    borderRadius: radius.sm,
  },
})
