import { type PressableProps, StyleSheet, View } from 'react-native'

const FINGER = 44

/** The web's pressable knows no area beyond its own, so an invisible child lies over its edges. */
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
    minWidth: FINGER,
    minHeight: FINGER,
    transform: [{ translateX: '-50%' }, { translateY: '-50%' }],
  },
})
