import { StyleSheet, View } from 'react-native'
import { CheckIcon } from '../glyphs/icons'
import { useTheme } from '../theme/useTheme'

/** "some": the row stands for several items, and not all of them are selected. */
export function TickCircle({ ticked }: { ticked: boolean | 'some' }) {
  const { accent, onAccent, tertiary } = useTheme().color
  const look = ticked ? { backgroundColor: accent } : { borderWidth: 1, borderColor: tertiary }
  return (
    <View aria-hidden style={[styles.circle, look]}>
      {ticked === 'some' && <View style={[styles.bar, { backgroundColor: onAccent }]} />}
      {ticked === true && <CheckIcon color={onAccent} size={14} />}
    </View>
  )
}

const styles = StyleSheet.create({
  circle: {
    width: 22,
    height: 22,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  bar: { width: 10, height: 2, borderRadius: 1 },
})
