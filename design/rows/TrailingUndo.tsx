import { StyleSheet } from 'react-native'
import { AnimatedPressable } from '../motion/AnimatedPressable'
import { usePressedFeedback } from '../motion/usePressedFeedback'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'

/** The link at the end of a row that takes a change back. */
export function TrailingUndo({ onPress }: { onPress(): void }) {
  const { text } = useResolvedTheme()
  const feedback = usePressedFeedback({ target: 'glyph' })
  return (
    <AnimatedPressable
      {...feedback.handlers}
      onPress={onPress}
      role="button"
      aria-label="Undo"
      testID="trailing-undo"
      hitSlop={{ top: 15, bottom: 15, left: 12, right: 15 }}
      style={feedback.animatedStyle}
    >
      <AppText style={[styles.word, { color: text.ink }]}>Undo</AppText>
    </AnimatedPressable>
  )
}

const styles = StyleSheet.create({
  word: { fontFamily: families.sansSemiBold, fontSize: 12, textDecorationLine: 'underline' },
})
