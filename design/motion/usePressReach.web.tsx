import { type PressableProps, StyleSheet, View } from 'react-native'

const MIN_TOUCH_SIZE = 44

/** On the web, `hitSlop` has no effect, so an invisible child extends the touch area. */
export function usePressReach(onLayout?: PressableProps['onLayout']) {
  return { props: { onLayout }, area: <View style={styles.area} /> }
}

const styles = StyleSheet.create({
  area: {
    position: 'absolute',
    top: '50%',
    left: '50%',
    width: '100%',
    height: '100%',
    minWidth: MIN_TOUCH_SIZE,
    minHeight: MIN_TOUCH_SIZE,
    transform: [{ translateX: '-50%' }, { translateY: '-50%' }],
  },
})
