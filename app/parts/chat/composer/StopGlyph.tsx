import { useTheme } from '@fendles/design/theme/useTheme'
import { size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

/** Ends what is going on. It takes the place of the button that sends. */
export function StopGlyph() {
  const { ink, ground } = useTheme().color
  return (
    <View style={[styles.circle, { backgroundColor: ink }]}>
      <View style={[styles.square, { backgroundColor: ground }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  circle: {
    width: size.control,
    height: size.control,
    borderRadius: size.control / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  square: { width: 12, height: 12, borderRadius: 3 },
})
