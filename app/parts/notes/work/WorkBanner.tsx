import { AppText } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeInDown, FadeOut } from 'react-native-reanimated'

const ENTER_MS = 220
const EXIT_MS = 180

/** Shows work in progress on a note, such as an upload, or that it is done. */
export function WorkBanner({ wording, isDone }: { wording: string; isDone: boolean }) {
  const { secondary } = useTheme().color
  const breathing = useWorkingBreath(!isDone)
  return (
    <Animated.View
      entering={FadeInDown.duration(ENTER_MS)}
      exiting={FadeOut.duration(EXIT_MS)}
      style={styles.line}
      testID="note-work"
    >
      <View style={styles.mark}>
        {isDone ? (
          <CheckIcon color={secondary} size={icon.caret} />
        ) : (
          <Animated.View style={[styles.dot, { backgroundColor: secondary }, breathing]} />
        )}
      </View>
      <AppText
        type="footnote"
        aria-live="polite"
        color={secondary}
        numberOfLines={1}
        style={styles.text}
      >
        {wording}
      </AppText>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  mark: { width: 16, alignItems: 'center' },
  dot: { width: 6, height: 6, borderRadius: 3 },
  text: { flexShrink: 1 },
})
