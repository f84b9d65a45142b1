import { AppText } from '@fendles/design'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { useLiveRegion } from '@fendles/design/messages/useLiveRegion'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'

type Props = {
  text: string
  /** What a press does, for screen readers. */
  hint: string
  /** Draws the capsule in the accent colour with this icon, so that it is noticed while writing. */
  glyph?: Glyph
  onPress(): void
  testID: string
}

/** A short message in the bar of a note, such as "Found in the video" or who can read the note now. */
export function BarCapsule({ text, hint, glyph: Icon, onPress, testID }: Props) {
  const { accent, accentSoft, secondary, well } = useTheme().color
  const color = Icon ? accent : secondary
  const live = useLiveRegion(text)
  return (
    <Animated.View
      entering={FadeIn.duration(240)}
      exiting={FadeOut.duration(200)}
      {...live}
      style={styles.place}
    >
      <PlainPressable
        target="chip"
        onPress={onPress}
        aria-label={text}
        accessibilityHint={hint}
        style={[styles.capsule, { backgroundColor: Icon ? accentSoft : well }]}
        testID={testID}
      >
        {Icon && <Icon color={color} size={icon.caret} />}
        <AppText type="footnote" color={color} numberOfLines={2} style={styles.text}>
          {text}
        </AppText>
      </PlainPressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  place: { maxWidth: '100%' },
  capsule: {
    minHeight: size.chip,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1 + 2,
    paddingHorizontal: space.s3,
    paddingVertical: space.s1 / 2,
    borderRadius: radius.pill,
  },
  text: { flexShrink: 1, textAlign: 'center' },
})
