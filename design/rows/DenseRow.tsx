import type { ReactNode } from 'react'
import { type PressableProps, StyleSheet, View } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { useRowMenuPress } from '../motion/useRowMenuPress'
import { SelectableRow } from '../selection/SelectableRow'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { useLargeText } from '../type/useLargeText'
import { ChevronGlyph } from './ChevronGlyph'
import { CHEVRON, MIN_TITLE_WIDTH, ROW_HEIGHTS, SEPARATOR_INSET, TITLE_X } from './denseRowLayout'
import { denseRowStyles } from './denseRowStyles'
import { type MetaRun, RowMeta } from './RowMeta'
import { RowSeparator } from './RowSeparator'

type RowProps = {
  title: string
  titleColor?: string
  strikethrough?: boolean
  meta?: string | readonly MetaRun[]
  metaPrefix?: ReactNode
  secondLine?: string
  leading?: ReactNode
  fendleColor?: string
  chevron?: boolean
  separatorInsetLeft?: number
  last?: boolean
  onPress?(): void
  onLongPress?(): void
  accessibilityLabel?: string
  testID?: string
} & Pick<PressableProps, 'accessibilityActions' | 'onAccessibilityAction'>

/** A compact row with a title and, at the end, additional information such as a date. */
export function DenseRow({ selectionId, ...row }: RowProps & { selectionId?: string }) {
  return (
    <SelectableRow id={selectionId} label={row.title}>
      <RowBody {...row} />
    </SelectableRow>
  )
}

function RowBody(props: RowProps) {
  const { onPress, onLongPress, accessibilityActions, onAccessibilityAction, testID } = props
  const longPress = useRowMenuPress()
  const { hairline } = useTheme().color
  return (
    <View>
      {onPress || onLongPress ? (
        <PlainPressable
          testID={testID}
          onPress={onPress}
          onLongPress={onLongPress}
          accessibilityActions={accessibilityActions}
          onAccessibilityAction={onAccessibilityAction}
          {...longPress}
          target="row"
          aria-label={props.accessibilityLabel}
          style={styles.row}
        >
          <RowContent {...props} />
        </PlainPressable>
      ) : (
        <View testID={testID} style={styles.row}>
          <RowContent {...props} />
        </View>
      )}
      {!props.last && <RowSeparator color={hairline} left={props.separatorInsetLeft} />}
    </View>
  )
}

function RowContent(props: RowProps) {
  const { title, titleColor, strikethrough, leading, fendleColor, chevron, secondLine } = props
  const { color } = useTheme()
  const titleLines = useLargeText() ? 2 : 1
  return (
    <>
      <View style={denseRowStyles.line}>
        {leading && <View style={denseRowStyles.leading}>{leading}</View>}
        <AppText
          numberOfLines={titleLines}
          style={[
            denseRowStyles.title,
            styles.title,
            { color: titleColor ?? color.ink },
            strikethrough && styles.struck,
          ]}
        >
          {title}
        </AppText>
        <RowMeta meta={props.meta} prefix={props.metaPrefix} />
        {fendleColor && (
          <View style={[denseRowStyles.fendleSquare, { backgroundColor: fendleColor }]} />
        )}
        {chevron && (
          <View style={styles.chevron}>
            <ChevronGlyph color={color.tertiary} />
          </View>
        )}
      </View>
      {secondLine && (
        <AppText
          numberOfLines={1}
          style={[
            denseRowStyles.meta,
            denseRowStyles.detail,
            styles.secondLine,
            { marginLeft: leading ? TITLE_X.withSlot : TITLE_X.noSlot, color: color.tertiary },
          ]}
        >
          {secondLine}
        </AppText>
      )}
    </>
  )
}

const titleLineHeight = denseRowStyles.title.lineHeight

const styles = StyleSheet.create({
  // Uses padding instead of a fixed height, so that the row grows with its text.
  row: { paddingVertical: (ROW_HEIGHTS.single - titleLineHeight) / 2 },
  // Takes the space left by the meta text, which only shrinks if the title would get too narrow.
  title: { flexGrow: 1, flexBasis: 0, minWidth: MIN_TITLE_WIDTH },
  struck: { textDecorationLine: 'line-through' },
  chevron: { marginLeft: CHEVRON.gap },
  secondLine: { marginRight: SEPARATOR_INSET },
})
