import { AppText } from '@fendles/design'
import { SparklesIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated, { FadeInDown, FadeOut } from 'react-native-reanimated'
import { CAPSULE_TIMING } from './capsuleStep'

/** A message such as "Found in the video", which offers text to add to the note. */
export function OfferCapsule({ text, onPress }: { text: string; onPress(): void }) {
  const { accent, accentSoft } = useTheme().color
  return (
    <Animated.View
      entering={FadeInDown.duration(240)}
      exiting={FadeOut.duration(CAPSULE_TIMING.leaveMs)}
      style={styles.room}
    >
      <PlainPressable
        target="chip"
        onPress={onPress}
        aria-label={text}
        accessibilityHint="Opens AI actions"
        style={[styles.capsule, { backgroundColor: accentSoft }]}
        testID="offer-capsule"
      >
        <SparklesIcon color={accent} size={icon.caret} />
        <AppText type="footnote" color={accent} numberOfLines={1} style={styles.text}>
          {text}
        </AppText>
      </PlainPressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  room: { maxWidth: 250 },
  capsule: {
    minHeight: size.chip,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1 + 2,
    paddingHorizontal: space.s3,
    borderRadius: radius.pill,
  },
  text: { flexShrink: 1 },
})
