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
  onLift(): void
  /** The finger is so many points below where it took the row. */
  onDrag(offset: number): void
  onDrop(): void
  /** One place up or down, for the keyboard and screen readers. */
  onStep(step: 1 | -1): void
}

/** Takes a row to another place in its list. */
export function ReorderHandle({ title, onLift, onDrag, onDrop, onStep }: Props) {
  const lift = () => {
    haptic('rowLift')
    onLift()
  }
  const drop = (isCanceled: boolean) => {
    // A call or a system gesture came in between: the row goes back.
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
  return (
    <GestureDetector gesture={gesture}>
      <HandleGrip
        {...stepWithKeys(onStep)}
        accessible
        role="slider"
        aria-label={`Move ${title}`}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) =>
          onStep(nativeEvent.actionName === 'increment' ? -1 : 1)
        }
      />
    </GestureDetector>
  )
}

/** The handle as it is drawn. A row under the finger has it too, so that its words stay in place. */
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
    // The grip stands at the card's edge, however far a finger reaches.
    marginRight: -space.s3,
    alignItems: 'center',
    justifyContent: 'center',
    ...ringInside,
    borderRadius: radius.sm,
  },
})
