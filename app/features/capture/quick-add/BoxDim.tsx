import { useTheme } from '@fendles/design/theme/useTheme'
import { Pressable, StyleSheet } from 'react-native'

export function BoxDim({ onPress }: { onPress(): void }) {
  const { scrim } = useTheme().color
  return (
    <Pressable
      role="button"
      aria-label="Close"
      testID="box-dim"
      tabIndex={-1}
      onPress={onPress}
      style={[StyleSheet.absoluteFill, { backgroundColor: scrim }]}
    />
  )
}
