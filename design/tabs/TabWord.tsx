import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { DesignTheme } from '../theme/designTheme'
import { V2Text } from '../type/V2Text'
import { underlineInkIndex } from './underline'

type Props = {
  theme: DesignTheme
  label: string
  index: number
  count: number
  position: SharedValue<number>
  testID?: string
}

/**
 * A tab's word, drawn twice: quiet, and strong while its list is in view. The UI thread shows the
 * one or the other, so that a moving pager redraws nothing.
 */
export function TabWord({ theme, label, index, count, position, testID }: Props) {
  const { ink, tertiary } = theme.color
  const quiet = useAnimatedStyle(() => ({
    opacity: underlineInkIndex(position.get(), count) === index ? 0 : 1,
  }))
  const strong = useAnimatedStyle(() => ({
    opacity: underlineInkIndex(position.get(), count) === index ? 1 : 0,
  }))
  return (
    <View>
      <Animated.View testID={testID && `${testID}-quiet`} style={quiet}>
        <V2Text style="subhead" color={tertiary} numberOfLines={1}>
          {label}
        </V2Text>
      </Animated.View>
      <Animated.View
        aria-hidden
        testID={testID && `${testID}-strong`}
        style={[styles.over, strong]}
      >
        <V2Text style="subhead" color={ink} numberOfLines={1}>
          {label}
        </V2Text>
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  over: { position: 'absolute', top: 0, left: 0, pointerEvents: 'none' },
})
