import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'

export function ChangesCapsule({ text, onPress }: { text: string; onPress(): void }) {
  const { secondary, well } = useTheme().color
  return (
    <Animated.View
      entering={FadeIn.duration(240)}
      exiting={FadeOut.duration(120)}
      style={styles.place}
    >
      <PlainPressable
        target="chip"
        onPress={onPress}
        aria-label={text}
        accessibilityHint="Shows the first change"
        style={[styles.capsule, { backgroundColor: well }]}
        testID="changes-capsule"
      >
        <AppText type="footnote" color={secondary} numberOfLines={1}>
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
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    borderRadius: radius.pill,
  },
})
