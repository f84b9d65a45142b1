import { StyleSheet, View } from 'react-native'
import { AlertIcon } from '../glyphs/icons'
import { palettes } from '../palettes'
import type { Theme } from '../theme/theme'
import { useTheme } from '../theme/useTheme'
import { icon, layout, radius, space } from '../tokens'
import { AppText } from '../type/AppText'
import { useFontScale } from '../type/fontScale'
import { MessageAction } from './MessageAction'
import { useAnnouncement } from './useAnnouncement'

type Props = {
  kind?: 'receipt' | 'failure'
  text: string
  /** A promise keeps the button busy until it settles. */
  action?: { label: string; onPress(): unknown }
  testID?: string
}

/** A message on a card that floats over the screen. */
export function Toast({ kind = 'receipt', text, action, testID }: Props) {
  const theme = useTheme()
  const paint = toastPaint(theme)
  const textRoom = { flexBasis: TEXT_MIN_WIDTH * useFontScale() }
  useAnnouncement(text)
  return (
    <View style={[styles.float, theme.sheet.shadow]}>
      <View
        role="alert"
        aria-live="polite"
        testID={testID}
        style={[styles.card, theme.sheet.shadowTight, { backgroundColor: paint.card }]}
      >
        <View style={[styles.words, textRoom]}>
          {kind === 'failure' && <AlertIcon color={paint.danger} size={icon.mark} />}
          <AppText type="subhead" color={paint.text} numberOfLines={4} style={styles.text}>
            {text}
          </AppText>
        </View>
        {action && (
          <View style={styles.action}>
            <MessageAction {...action} color={paint.action} />
          </View>
        )}
      </View>
    </View>
  )
}

/** A light screen gets a dark card, so that the toast stands out. */
function toastPaint({ mode, color }: Theme) {
  const { accent: action, danger } = palettes.dark
  if (mode === 'dark') return { card: color.sheet, text: color.ink, action, danger }
  return { card: color.ink, text: color.ground, action, danger }
}

const INNER_SPACE = 14
/** At the normal text size. */
const TEXT_MIN_WIDTH = 150

const styles = StyleSheet.create({
  float: { borderRadius: radius.lg },
  // The action moves under the words where these have too little room.
  card: {
    minHeight: 52,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: layout.gutter,
    paddingVertical: INNER_SPACE,
    paddingHorizontal: layout.gutter,
    // Pictures are shown on black, where a dark card would have no edge.
    borderWidth: 1,
    borderColor: palettes.dark.hairlineOnCard,
    borderRadius: radius.lg,
  },
  words: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
  },
  text: { flex: 1 },
  // The touch target may be as high as the card without making it higher.
  action: { marginVertical: -INNER_SPACE },
})
