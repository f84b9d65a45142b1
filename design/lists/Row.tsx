import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { withAlpha } from '../colour/colourText'
import { CaretRightIcon } from '../glyphs/icons'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { RowSeparator } from '../rows/RowSeparator'
import type { DesignTheme } from '../theme/designTheme'
import { icon, layout, size, space } from '../tokens'
import type { TextStyleName } from '../type/typeScale'
import { V2Text } from '../type/V2Text'

type Props = {
  theme: DesignTheme
  title: string
  titleStyle?: TextStyleName
  titleColor?: string
  /** A glyph before the title. */
  lead?: ReactNode
  /** A short line under the title. */
  fact?: string
  /** A value at the end. */
  trailing?: string
  /** Stands at the end in place of `trailing`. */
  trailingSlot?: ReactNode
  chevron?: boolean
  onPress?(): void
  accessibilityLabel?: string
  /** One choice among several. */
  radio?: boolean
  selected?: boolean
  dense?: boolean
  /** The final row of a group has no line under it. */
  last?: boolean
  testID?: string
}

/** One row of a `ListGroup`. */
export function Row({ theme, onPress, radio = false, selected = false, ...props }: Props) {
  const { dense = false, testID, accessibilityLabel } = props
  const content = <RowContent theme={theme} {...props} />
  const shape = [styles.row, dense && styles.dense]
  if (!onPress)
    return (
      <View
        accessible={accessibilityLabel !== undefined}
        aria-label={accessibilityLabel}
        testID={testID}
        style={shape}
      >
        {content}
      </View>
    )
  return (
    <FeedbackPressable
      target="row"
      onPress={onPress}
      role={radio ? 'radio' : 'button'}
      aria-checked={radio ? selected : undefined}
      aria-label={accessibilityLabel}
      testID={testID}
      style={shape}
    >
      {content}
    </FeedbackPressable>
  )
}

type ContentProps = Omit<Props, 'onPress' | 'radio' | 'selected' | 'accessibilityLabel'>

function RowContent({ theme, title, lead, fact, trailing, trailingSlot, ...props }: ContentProps) {
  const { titleStyle = 'subhead', titleColor, chevron = false, last = false } = props
  const { color, mode } = theme
  return (
    <>
      {lead !== undefined && <View style={styles.lead}>{lead}</View>}
      <View style={styles.words}>
        <V2Text style={titleStyle} color={titleColor ?? color.ink} numberOfLines={2}>
          {title}
        </V2Text>
        {fact !== undefined && (
          <V2Text style="footnote" color={color.secondary}>
            {fact}
          </V2Text>
        )}
      </View>
      {trailingSlot ??
        (trailing !== undefined && (
          <V2Text
            style="footnote"
            color={color.secondary}
            numberOfLines={2}
            extra={styles.trailing}
          >
            {trailing}
          </V2Text>
        ))}
      {chevron && <CaretRightIcon color={color.tertiary} size={icon.mark} />}
      {!last && (
        <RowSeparator
          color={mode === 'dark' ? color.hairline : withAlpha(color.hairline, 0.6)}
          left={lead === undefined ? layout.gutter : BESIDE_LEAD}
          right={0}
        />
      )}
    </>
  )
}

const BESIDE_LEAD = layout.gutter + size.rowLead + space.s3

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  dense: { minHeight: layout.rowDense, paddingVertical: space.s2 },
  lead: {
    width: size.rowLead,
    height: size.rowLead,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, gap: 2 },
  trailing: { flexShrink: 1, maxWidth: '50%', textAlign: 'right' },
})
