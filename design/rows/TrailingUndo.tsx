import { StyleSheet } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'

export function TrailingUndo({ onPress }: { onPress(): void }) {
  const { color } = useTheme()
  return (
    <PlainPressable target="glyph" onPress={onPress} testID="trailing-undo">
      <AppText style={[styles.word, { color: color.ink }]}>Undo</AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  word: { fontFamily: families.sansSemiBold, fontSize: 12, textDecorationLine: 'underline' },
})
