import { StyleSheet, View } from 'react-native'
import { CHEVRON } from './denseRowLayout'

/** Drawn as two sides of a rotated square. */
export function ChevronGlyph({ color }: { color: string }) {
  return (
    <View style={styles.box}>
      <View style={[styles.arrowhead, { borderColor: color }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    width: CHEVRON.size,
    height: CHEVRON.size,
    alignItems: 'center',
    justifyContent: 'center',
  },
  arrowhead: {
    width: 7,
    height: 7,
    borderTopWidth: 1.75,
    borderRightWidth: 1.75,
    transform: [{ translateX: -1.5 }, { rotate: '45deg' }],
  },
})
