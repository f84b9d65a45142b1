import { spoken } from '@fendles/core/wording/spoken'
import { StyleSheet, View } from 'react-native'
import { AlertIcon, CaretRightIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { PlainPressable } from '../motion/PlainPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { icon, space } from '../tokens'
import { AppText } from '../type/AppText'
import { useFontScale } from '../type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '../type/typeScale'
import { families, trackingPx } from '../type/typography'
import { DismissX } from './DismissX'
import { MessageAction } from './MessageAction'
import { useLiveRegion } from './useLiveRegion'

export const MIN_MESSAGE_HEIGHT = 46

type Trailing = { label: string; spokenLabel?: string; onPress(): unknown; chevron?: boolean }

type Props = {
  kind: 'receipt' | 'failure'
  text: string
  /** Screen readers always get the full text. */
  maxLines?: number
  secondLine?: string
  /** For example "Undo", "Open" or "Fix it". */
  action?: Trailing | null
  /** Opens the details of what a receipt reports. */
  door?: Trailing
  /** For example "Undone". */
  inertTrailing?: string
  /** Called when the text is pressed. */
  onOpen?(): void
  onDismiss?(): void
  separator?: boolean
  announce?: boolean
  testID?: string
}

/** A message in a list or card, for example about something that was done or has failed. */
export function MessageLine({ text, secondLine, announce = false, ...props }: Props) {
  const { color } = useTheme()
  const live = useLiveRegion(announce ? spoken([text, secondLine]) : null)
  return (
    <View role={announce ? 'alert' : undefined} {...live} testID={props.testID} style={styles.row}>
      <View style={styles.line}>
        <MessageText {...props} text={text} secondLine={secondLine} />
        <LineEnd {...props} />
      </View>
      {props.separator && <RowSeparator color={color.hairline} />}
    </View>
  )
}

type TextProps = Pick<Props, 'kind' | 'text' | 'maxLines' | 'secondLine' | 'onOpen'>

function MessageText({ kind, text, maxLines, secondLine, onOpen }: TextProps) {
  const { color } = useTheme()
  const isFailure = kind === 'failure'
  const room = [styles.texts, { flexBasis: MIN_TEXT_WIDTH * useFontScale() }]
  const content = (
    <>
      {isFailure && (
        <View style={styles.glyph}>
          <AlertIcon color={color.danger} size={icon.mark} />
        </View>
      )}
      <View style={[styles.title, !isFailure && styles.titleAlone]}>
        <AppText
          numberOfLines={maxLines}
          maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
          style={[styles.titleText, { color: color.ink }]}
        >
          {text}
        </AppText>
        {secondLine ? (
          <AppText
            maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
            style={[styles.secondText, { color: color.secondary }]}
          >
            {secondLine}
          </AppText>
        ) : null}
      </View>
    </>
  )
  if (!onOpen) return <View style={room}>{content}</View>
  return (
    <PlainPressable
      target="row"
      onPress={onOpen}
      aria-label={spoken([text, secondLine])}
      style={room}
    >
      {content}
    </PlainPressable>
  )
}

type LineEndProps = Pick<Props, 'action' | 'door' | 'inertTrailing' | 'onDismiss'>

function LineEnd({ action, door, inertTrailing, onDismiss }: LineEndProps) {
  const { color } = useTheme()
  return (
    <View style={styles.end}>
      {inertTrailing !== undefined && (
        <AppText
          maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
          style={[styles.inert, { color: color.tertiary }]}
        >
          {inertTrailing}
        </AppText>
      )}
      {action && <TrailingAction {...action} color={color.accent} />}
      {door && <TrailingAction {...door} color={color.secondary} />}
      {onDismiss && (
        <View style={styles.beyondPadding}>
          <DismissX label="Dismiss" color={color.tertiary} onPress={onDismiss} />
        </View>
      )}
    </View>
  )
}

function TrailingAction({ chevron = false, ...action }: Trailing & { color: string }) {
  return (
    <View style={[styles.action, styles.beyondPadding]}>
      <MessageAction {...action} />
      {chevron && <CaretRightIcon color={action.color} size={icon.caret} />}
    </View>
  )
}

const INNER_SPACE = 6
/** At normal text size. */
const MIN_TEXT_WIDTH = 190

const styles = StyleSheet.create({
  row: {
    minHeight: MIN_MESSAGE_HEIGHT,
    justifyContent: 'center',
    paddingVertical: INNER_SPACE,
  },
  // The buttons move below the text if there isn't enough room.
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    paddingRight: grid.margin,
  },
  texts: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: MIN_MESSAGE_HEIGHT - 2 * INNER_SPACE,
    outlineOffset: 0,
  },
  glyph: { marginLeft: grid.margin, marginRight: 10 },
  title: { flex: 1, justifyContent: 'center', paddingRight: 8 },
  titleAlone: { paddingLeft: grid.margin },
  // Messages are in English, even if they begin with an Arabic name.
  titleText: {
    writingDirection: 'ltr',
    fontFamily: families.sansMedium,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: trackingPx(15),
  },
  end: {
    flexShrink: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: space.s4,
  },
  action: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  // Lets touch targets use the full height of the row without making it higher.
  beyondPadding: { marginVertical: -INNER_SPACE },
  inert: {
    fontFamily: families.sansSemiBold,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: trackingPx(15),
  },
  secondText: {
    writingDirection: 'ltr',
    fontFamily: families.sans,
    fontSize: 13,
    lineHeight: 18,
    letterSpacing: trackingPx(13),
  },
})
