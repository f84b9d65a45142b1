import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

const SIZE = 24
const SELECTED_SIZE = 28

type Props = { label: string; selected?: boolean }

export function NumberedPin({ label, selected = false }: Props) {
  const { accent, onAccent, card } = useTheme().color
  const side = selected ? SELECTED_SIZE : SIZE
  return (
    <View
      style={[
        styles.pin,
        { width: side, height: side, backgroundColor: accent, borderColor: card },
      ]}
    >
      <AppText type="caption" tabular maxFontSizeMultiplier={1} color={onAccent}>
        {label}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  pin: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SELECTED_SIZE,
    borderWidth: 1,
  },
})
