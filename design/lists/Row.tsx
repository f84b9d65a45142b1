import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { CaretRightIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { icon, layout, size, space } from '../tokens'
import { AppText } from '../type/AppText'
import type { TextStyleName } from '../type/typeScale'
import { useLargeText } from '../type/useLargeText'
import { rowBox } from './rowBox'

type Props = {
  title: string
  titleStyle?: TextStyleName
  titleColor?: string
  /** Never truncates the title, for rows that must be told apart by it. */
  wholeTitle?: boolean
  lead?: ReactNode
  fact?: string
  warning?: string
  trailing?: string
  trailingColor?: string
  /** Shown at the end instead of `trailing`. */
  trailingSlot?: ReactNode
  /** Moves `trailingSlot` below the text if both don't fit next to each other. */
  wrapsSlot?: boolean
  chevron?: boolean
  onPress?(): void
  disabled?: boolean
  accessibilityLabel?: string
  radio?: boolean
  selected?: boolean
  dense?: boolean
  /** The last row of a group has no separator. */
  last?: boolean
  testID?: string
}

export function Row({ onPress, disabled, radio = false, selected = false, ...props }: Props) {
  const { dense = false, wrapsSlot = false, testID, accessibilityLabel } = props
  const content = <RowContent {...props} />
  const shape = [styles.row, dense && styles.dense, wrapsSlot && styles.wrapping]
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
    <PlainPressable
      target="row"
      onPress={onPress}
      disabled={disabled}
      role={radio ? 'radio' : 'button'}
      aria-checked={radio ? selected : undefined}
      aria-label={accessibilityLabel}
      testID={testID}
      style={shape}
    >
      {content}
    </PlainPressable>
  )
}

type ContentProps = Omit<
  Props,
  'onPress' | 'disabled' | 'radio' | 'selected' | 'accessibilityLabel'
>

function RowContent({ title, lead, fact, warning, trailing, ...props }: ContentProps) {
  const { titleStyle = 'subhead', titleColor, wholeTitle = false } = props
  const { trailingSlot, wrapsSlot = false } = props
  const { chevron = false, last = false } = props
  const { color } = useTheme()
  const hasLargeText = useLargeText()
  const value = trailing !== undefined && trailingSlot === undefined && (
    <AppText
      type="footnote"
      color={props.trailingColor ?? color.secondary}
      numberOfLines={2}
      style={hasLargeText ? undefined : styles.trailing}
    >
      {trailing}
    </AppText>
  )
  return (
    <>
      {lead !== undefined && <View style={styles.lead}>{lead}</View>}
      <View style={[styles.texts, wrapsSlot && styles.textsBesideSlot]}>
        <AppText
          type={titleStyle}
          color={titleColor ?? color.ink}
          numberOfLines={wholeTitle ? undefined : 2}
        >
          {title}
        </AppText>
        {fact !== undefined && (
          <AppText type="footnote" color={color.secondary}>
            {fact}
          </AppText>
        )}
        {warning !== undefined && (
          <AppText type="footnote" color={color.danger}>
            {warning}
          </AppText>
        )}
        {hasLargeText && value}
      </View>
      {trailingSlot ?? (!hasLargeText && value)}
      {chevron && <CaretRightIcon color={color.tertiary} size={icon.mark} />}
      {!last && (
        <RowSeparator
          color={color.hairlineOnCard}
          left={lead === undefined ? layout.gutter : BESIDE_LEAD}
          right={0}
        />
      )}
    </>
  )
}

const BESIDE_LEAD = layout.gutter + size.rowLead + space.s3

const styles = StyleSheet.create({
  row: rowBox,
  wrapping: { flexWrap: 'wrap', alignContent: 'center' },
  dense: { minHeight: layout.rowDense, paddingVertical: space.s2 },
  lead: {
    width: size.rowLead,
    height: size.rowLead,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, gap: 2 },
  textsBesideSlot: { flexBasis: 140 },
  trailing: { flexShrink: 1, maxWidth: '50%', textAlign: 'right' },
})
