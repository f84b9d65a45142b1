import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { CounterScale } from './useStretch'

type Props = { top: number; left: number; counterScale?: CounterScale }

export function NowLine({ top, left, counterScale }: Props) {
  const { accent } = useTheme().color
  return (
    <Animated.View
      aria-hidden
      testID="now-line"
      style={[styles.place, { top, left }, counterScale]}
    >
      <View style={[styles.line, { backgroundColor: accent }]} />
      <View style={[styles.dot, { backgroundColor: accent }]} />
    </Animated.View>
  )
}

const THICKNESS = 2
const DOT = 8

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    right: 0,
    height: 0,
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  line: { height: THICKNESS },
  dot: {
    position: 'absolute',
    top: -DOT / 2,
    left: -DOT / 2,
    width: DOT,
    height: DOT,
    borderRadius: DOT / 2,
  },
})
