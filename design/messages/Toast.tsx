import { spoken } from '@fendles/core/wording/spoken'
import { StyleSheet, View } from 'react-native'
import { AlertIcon } from '../glyphs/icons'
import { palettes } from '../palettes'
import type { Theme } from '../theme/theme'
import { useTheme } from '../theme/useTheme'
import { icon, layout, radius, space } from '../tokens'
import { AppText } from '../type/AppText'
import { useFontScale } from '../type/fontScale'
import { MessageAction } from './MessageAction'
import { useLiveRegion } from './useLiveRegion'

type Props = {
  kind?: 'receipt' | 'failure'
  text: string
  /** If `onPress` returns a promise, the button is busy until that settles. */
  action?: { label: string; spokenLabel?: string; onPress(): unknown }
  testID?: string
}

export function Toast({ kind = 'receipt', text, action, testID }: Props) {
  const theme = useTheme()
  const paint = toastPaint(theme)
  const textRoom = { flexBasis: MIN_TEXT_WIDTH * useFontScale() }
  const live = useLiveRegion(spoken([text, action?.spokenLabel ?? action?.label]))
  return (
    <View style={[styles.float, theme.sheet.shadow]}>
      <View
        role="alert"
        {...live}
        testID={testID}
        style={[styles.card, theme.sheet.shadowTight, { backgroundColor: paint.card }]}
      >
        <View style={[styles.message, textRoom]}>
          {kind === 'failure' && <AlertIcon color={paint.danger} size={icon.mark} />}
          <AppText type="subhead" color={paint.text} numberOfLines={MAX_LINES} style={styles.text}>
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

/** Uses a dark card on light screens, so that the toast stands out. */
function toastPaint({ mode, color }: Theme) {
  const { accent: action, danger } = palettes.dark
  if (mode === 'dark') return { card: color.sheet, text: color.ink, action, danger }
  return { card: color.ink, text: color.ground, action, danger }
}

/** Enough for the timers of several dishes that are ready at the same time. */
const MAX_LINES = 8
const INNER_SPACE = 14
/** At normal text size. */
const MIN_TEXT_WIDTH = 150

const styles = StyleSheet.create({
  float: { borderRadius: radius.lg },
  // The button moves below the text if there isn't enough room.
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
    // Gives the card a visible edge on a black screen, such as one that shows a picture.
    borderWidth: 1,
    borderColor: palettes.dark.hairlineOnCard,
    borderRadius: radius.lg,
  },
  message: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
  },
  // Messages are in English, even if they begin with an Arabic name.
  text: { flex: 1, writingDirection: 'ltr' },
  // Lets the touch target use the full height of the card without making it higher.
  action: { marginVertical: -INNER_SPACE },
})
