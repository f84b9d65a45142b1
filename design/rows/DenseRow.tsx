import type { ReactNode } from 'react'
import { Pressable, type PressableProps, StyleSheet, View } from 'react-native'
import { pressFeedbackFor } from '../motion/pressFeedback'
import { SelectableRow } from '../selection/SelectableRow'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { AppText } from '../type/AppText'
import { ChevronGlyph } from './ChevronGlyph'
import { CHEVRON, ROW_HEIGHTS, SEPARATOR_INSET, TITLE_MIN_WIDTH, titleX } from './denseRowLayout'
import { denseRowStyles } from './denseRowStyles'
import { type MetaRun, RowMeta } from './RowMeta'
import { useRowGround } from './useRowGround'

type RowProps = {
  title: string
  titleColor?: string
  strikethrough?: boolean
  meta?: string | readonly MetaRun[]
  /** A small mark before the meta text. */
  metaPrefix?: ReactNode
  secondLine?: string
  leading?: ReactNode
  fendleColor?: string
  chevron?: boolean
  ground?: 'transparent'
  separatorInsetLeft?: number
  onPress?(): void
  onLongPress?(): void
  accessibilityLabel?: string
  testID?: string
} & Pick<PressableProps, 'accessibilityActions' | 'onAccessibilityAction'>

/** A list's row of one line: a title, and at its end what there is to know about it. */
export function DenseRow({ selectionId, ...row }: RowProps & { selectionId?: string }) {
  return (
    <SelectableRow id={selectionId} label={row.title}>
      <RowBody {...row} />
    </SelectableRow>
  )
}

function RowBody(props: RowProps) {
  const { onPress, onLongPress, accessibilityActions, onAccessibilityAction, testID } = props
  const { hairline } = useResolvedTheme()
  const rowGround = useRowGround()
  const ground = props.ground ? { backgroundColor: props.ground } : rowGround
  const separator = (
    <View
      style={[
        denseRowStyles.separator,
        { left: props.separatorInsetLeft ?? SEPARATOR_INSET, backgroundColor: hairline },
      ]}
    />
  )
  if (!onPress && !onLongPress)
    return (
      <View testID={testID} style={[styles.row, ground]}>
        <RowContent {...props} />
        {separator}
      </View>
    )
  return (
    <Pressable
      role="button"
      aria-label={props.accessibilityLabel}
      {...{ testID, onPress, onLongPress, accessibilityActions, onAccessibilityAction }}
      style={[styles.row, ground]}
    >
      {({ pressed }) => (
        <>
          <View style={pressed && styles.pressed}>
            <RowContent {...props} />
          </View>
          {separator}
        </>
      )}
    </Pressable>
  )
}

function RowContent(props: RowProps) {
  const { title, titleColor, strikethrough, leading, fendleColor, chevron, secondLine } = props
  const { text } = useResolvedTheme()
  return (
    <>
      <View style={denseRowStyles.line}>
        {leading && <View style={denseRowStyles.leading}>{leading}</View>}
        <AppText
          numberOfLines={1}
          style={[
            denseRowStyles.title,
            styles.title,
            { color: titleColor ?? text.ink },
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
            <ChevronGlyph color={text.muted} />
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
            { marginLeft: titleX(Boolean(leading)), color: text.muted },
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
  // With padding instead of a height, the row grows with its text.
  row: { paddingVertical: (ROW_HEIGHTS.single - titleLineHeight) / 2 },
  pressed: { opacity: pressFeedbackFor('row', false).opacity },
  title: { flexGrow: 1, flexShrink: 1, minWidth: TITLE_MIN_WIDTH },
  struck: { textDecorationLine: 'line-through', opacity: 0.6 },
  chevron: { marginLeft: CHEVRON.metaDisplacement - CHEVRON.size },
  secondLine: { marginRight: SEPARATOR_INSET },
})
