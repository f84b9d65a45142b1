import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { highlightedTabIndex } from './underline'

type Props = {
  label: string
  index: number
  count: number
  position: SharedValue<number>
  testID?: string
}

/**
 * Draws a tab's label twice, in grey and highlighted, and shows one of them. Switching between them on the UI thread
 * avoids rerendering while the pager moves.
 */
export function TabLabel({ label, index, count, position, testID }: Props) {
  const { tertiary } = useTheme().color
  const quiet = useAnimatedStyle(() => ({
    opacity: highlightedTabIndex(position.get(), count) === index ? 0 : 1,
  }))
  const strong = useAnimatedStyle(() => ({
    opacity: highlightedTabIndex(position.get(), count) === index ? 1 : 0,
  }))
  return (
    <View>
      <Animated.View testID={testID && `${testID}-quiet`} style={quiet}>
        <AppText type="subhead" color={tertiary} numberOfLines={1}>
          {label}
        </AppText>
      </Animated.View>
      <Animated.View
        aria-hidden
        testID={testID && `${testID}-strong`}
        style={[styles.over, strong]}
      >
        <AppText type="subhead" numberOfLines={1}>
          {label}
        </AppText>
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  over: { position: 'absolute', top: 0, left: 0, pointerEvents: 'none' },
})
