import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families, trackingPx } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'

export function FooterText({ text }: { text: string }) {
  return (
    <AppText
      color={useTheme().color.secondary}
      maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
      style={styles.text}
    >
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  text: {
    flexShrink: 1,
    fontFamily: families.chivo,
    fontSize: 20,
    lineHeight: 26,
    letterSpacing: trackingPx(20),
  },
})
