import { Pressable, StyleSheet, View } from 'react-native'
import { AlertIcon, CaretRightIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import type { ThemeMode } from '../palettes'
import { RowSeparator } from '../rows/RowSeparator'
import { type Theme, themes } from '../theme/themeObject'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { icon } from '../tokens'
import { AppText } from '../type/AppText'
import { useFontScale } from '../type/fontScale'
import { families, trackingPx } from '../type/typography'
import { DismissX } from './DismissX'
import { MessageAction } from './MessageAction'
import { useAnnouncement } from './useAnnouncement'

/** The least height of a message line. */
export const RECEIPT_ROW_HEIGHT = 46

type Trailing = { label: string; onPress(): unknown; chevron?: boolean }

type Props = {
  kind: 'receipt' | 'failure'
  text: string
  secondLine?: string
  /** The one thing to do about it: "Undo", "Open", "Fix it". */
  action?: Trailing | null
  /** Opens the detail of what a receipt reports. */
  door?: Trailing
  /** A word at the end that can't be pressed: "Undone". */
  inertTrailing?: string
  /** Pressing the words opens what they report. */
  onOpen?(): void
  onDismiss?(): void
  /** The line has no ground of its own. */
  transparent?: boolean
  separator?: boolean
  /** For lines on a surface that doesn't follow the app's mode. */
  mode?: ThemeMode
  /** Screen readers read the line out when it shows. */
  announce?: boolean
  testID?: string
}

/** What was done or went wrong, in one line of a list or card. */
export function MessageLine({ text, secondLine, mode, announce = false, ...props }: Props) {
  const appTheme = useResolvedTheme()
  const theme = mode ? themes[mode] : appTheme
  const spoken = secondLine ? `${text}. ${secondLine}` : text
  useAnnouncement(announce ? spoken : null)
  return (
    <View
      role={announce ? 'alert' : undefined}
      aria-live={announce ? 'polite' : undefined}
      testID={props.testID}
      style={[styles.row, !props.transparent && { backgroundColor: theme.surface.card }]}
    >
      <View style={styles.line}>
        <Words theme={theme} kind={props.kind} text={text} spoken={spoken} onOpen={props.onOpen} />
        <LineEnd theme={theme} {...props} />
      </View>
      {secondLine ? (
        // The words above speak this line and open the same thing.
        <Pressable
          onPress={props.onOpen}
          disabled={!props.onOpen}
          aria-hidden={props.onOpen !== undefined}
          tabIndex={-1}
          style={styles.secondLine}
        >
          <AppText style={[styles.secondText, { color: theme.text.secondary }]}>
            {secondLine}
          </AppText>
        </Pressable>
      ) : null}
      {props.separator && <RowSeparator color={theme.hairline} />}
    </View>
  )
}

type WordsProps = Pick<Props, 'kind' | 'text' | 'onOpen'> & { theme: Theme; spoken: string }

function Words({ theme, kind, text, spoken, onOpen }: WordsProps) {
  const isFailure = kind === 'failure'
  const room = [styles.words, { flexBasis: WORDS_MIN_WIDTH * useFontScale() }]
  const content = (
    <>
      {isFailure && (
        <View style={styles.glyph}>
          <AlertIcon color={theme.danger} size={icon.mark} />
        </View>
      )}
      <View style={[styles.title, !isFailure && styles.titleAlone]}>
        <AppText style={[styles.titleText, { color: theme.text.ink }]}>{text}</AppText>
      </View>
    </>
  )
  if (!onOpen) return <View style={room}>{content}</View>
  return (
    <FeedbackPressable target="row" onPress={onOpen} aria-label={spoken} style={room}>
      {content}
    </FeedbackPressable>
  )
}

type LineEndProps = Pick<Props, 'action' | 'door' | 'inertTrailing' | 'onDismiss'> & {
  theme: Theme
}

function LineEnd({ theme, action, door, inertTrailing, onDismiss }: LineEndProps) {
  return (
    <View style={styles.end}>
      {inertTrailing !== undefined && (
        <AppText style={[styles.inert, { color: theme.text.muted }]}>{inertTrailing}</AppText>
      )}
      {action && <TrailingAction {...action} color={theme.accent.primary} />}
      {door && <TrailingAction {...door} color={theme.text.secondary} />}
      {onDismiss && (
        <View style={styles.beyondPadding}>
          <DismissX label="Dismiss" color={theme.text.muted} onPress={onDismiss} />
        </View>
      )}
    </View>
  )
}

function TrailingAction({ label, onPress, chevron = false, color }: Trailing & { color: string }) {
  return (
    <View style={[styles.action, styles.beyondPadding]}>
      <MessageAction label={label} onPress={onPress} color={color} />
      {chevron && <CaretRightIcon color={color} size={icon.caret} />}
    </View>
  )
}

const INNER_SPACE = 6
/** At the normal text size. */
const WORDS_MIN_WIDTH = 150

const styles = StyleSheet.create({
  row: {
    minHeight: RECEIPT_ROW_HEIGHT,
    justifyContent: 'center',
    paddingVertical: INNER_SPACE,
  },
  // What can be done moves under the words where these have too little room.
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    paddingRight: grid.margin,
  },
  words: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: RECEIPT_ROW_HEIGHT - 2 * INNER_SPACE,
  },
  glyph: { marginLeft: grid.margin, marginRight: 10 },
  title: { flex: 1, justifyContent: 'center', paddingRight: 8 },
  titleAlone: { paddingLeft: grid.margin },
  titleText: {
    fontFamily: families.sansMedium,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: trackingPx(15),
  },
  end: { flexDirection: 'row', alignItems: 'center' },
  action: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  // Touch targets may be as high as the whole row without making it higher.
  beyondPadding: { marginVertical: -INNER_SPACE },
  inert: {
    fontFamily: families.sansSemiBold,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: trackingPx(15),
  },
  secondLine: { minHeight: 30, justifyContent: 'center', paddingHorizontal: grid.margin },
  secondText: {
    fontFamily: families.sans,
    fontSize: 13,
    lineHeight: 18,
    letterSpacing: trackingPx(13),
  },
})
