import { StyleSheet } from 'react-native'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'

/** The link at the end of a row that takes a change back. */
export function TrailingUndo({ onPress }: { onPress(): void }) {
  const { text } = useResolvedTheme()
  return (
    <FeedbackPressable
      target="glyph"
      onPress={onPress}
      testID="trailing-undo"
      hitSlop={{ top: 15, bottom: 15, left: 12, right: 15 }}
    >
      <AppText style={[styles.word, { color: text.ink }]}>Undo</AppText>
    </FeedbackPressable>
  )
}

const styles = StyleSheet.create({
  word: { fontFamily: families.sansSemiBold, fontSize: 12, textDecorationLine: 'underline' },
})
