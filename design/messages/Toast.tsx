import { StyleSheet, View } from 'react-native'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { palettes } from '../palettes'
import type { DesignTheme } from '../theme/designTheme'
import { layout, radius, space } from '../tokens'
import { V2Text } from '../type/V2Text'
import { useAnnouncement } from './useAnnouncement'

type Props = {
  theme: DesignTheme
  text: string
  action?: { label: string; onPress(): void }
  testID?: string
}

/** A message on a card that floats over the screen. */
export function Toast({ theme, text, action, testID }: Props) {
  const { level2 } = theme
  const paint = toastPaint(theme)
  const edge = { borderWidth: level2.borderWidth, borderColor: level2.borderColor }
  useAnnouncement(text)
  return (
    <View style={[styles.float, level2.shadow]}>
      <View
        role="alert"
        aria-live="polite"
        testID={testID}
        style={[styles.card, level2.shadowTight, edge, { backgroundColor: paint.card }]}
      >
        <V2Text style="subhead" color={paint.text} numberOfLines={4} extra={styles.text}>
          {text}
        </V2Text>
        {action && (
          <FeedbackPressable target="chip" onPress={action.onPress} hitSlop={space.s3}>
            <V2Text style="subhead" color={paint.action}>
              {action.label}
            </V2Text>
          </FeedbackPressable>
        )}
      </View>
    </View>
  )
}

/** A light screen gets a dark card, so that the toast stands out. */
function toastPaint({ mode, color, level2 }: DesignTheme) {
  if (mode === 'dark')
    return { card: level2.backgroundColor, text: color.ink, action: color.accent }
  return { card: color.ink, text: color.flat, action: palettes.dark.accent }
}

const styles = StyleSheet.create({
  float: { borderRadius: radius.lg },
  card: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: layout.gutter,
    paddingVertical: 14,
    paddingHorizontal: layout.gutter,
    borderRadius: radius.lg,
  },
  text: { flex: 1 },
})
