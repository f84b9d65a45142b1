import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

/** Shows whether its row is chosen. */
export function TickCircle({ ticked }: { ticked: boolean }) {
  const { accent, onAccent, tertiary } = useTheme().color
  const look = ticked ? { backgroundColor: accent } : { borderWidth: 1, borderColor: tertiary }
  return (
    <View aria-hidden style={[styles.circle, look]}>
      {ticked && <CheckIcon color={onAccent} size={14} />}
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
})
