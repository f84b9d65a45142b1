import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { GestureDetector, usePinchGesture } from 'react-native-gesture-handler'

/** Worklets that handle a pinch gesture. Each `y` is measured from the top of the area. */
export type Pinch = {
  onBegin(y: number): void
  /** `scale` is the distance between the fingers relative to the start: 2 is twice as far. */
  onChange(scale: number, y: number): void
  /** `speed` is the change of scale per second. */
  onEnd(speed: number): void
}

export type PinchAreaProps = {
  pinch: Pinch
  style?: StyleProp<ViewStyle>
  testID?: string
  children: ReactNode
}

export function PinchArea({ pinch, style, testID, children }: PinchAreaProps) {
  const { onBegin, onChange, onEnd } = pinch
  const gesture = usePinchGesture({
    onActivate: ({ focalY }) => {
      'worklet'
      onBegin(focalY)
    },
    onUpdate: ({ scale, focalY }) => {
      'worklet'
      onChange(scale, focalY)
    },
    onDeactivate: ({ velocity, canceled }) => {
      'worklet'
      onEnd(canceled ? 0 : velocity)
    },
  })
  return (
    <GestureDetector gesture={gesture}>
      <View testID={testID} style={[styles.area, style]}>
        {children}
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({ area: { flex: 1 } })
