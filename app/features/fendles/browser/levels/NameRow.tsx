import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { ROW_LEFT } from '../browserColumns'
import type { NameRowProps } from './NameListProps'
import { nameTextStyle } from './nameTextStyle'

const HOLD_MS = 500
const MARKER_WIDTH = 4

type Props<Id extends string> = NameRowProps<Id> & {
  id: Id
  name: string
  /** The colour of the marker in front of the selected row. */
  marker: string
  spokenLabel: string
  onHold?(): void
  /** Shown below the name. */
  children: ReactNode
  testID: string
}

export function NameRow<Id extends string>({ id, name, isSelected, ...props }: Props<Id>) {
  const { color } = useTheme()
  const room = props.width - MARKER_WIDTH - space.s2
  const textScale = Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER)
  return (
    <PlainPressable
      tabIndex={props.tabIndex}
      // Tells screen readers how to reach the other rows.
      aria-keyshortcuts={props.tabIndex === undefined ? undefined : 'ArrowUp ArrowDown'}
      target="row"
      aria-label={props.spokenLabel}
      aria-current={isSelected}
      accessibilityState={{ selected: isSelected }}
      onPress={() => props.onSelect(id)}
      onLongPress={props.onHold}
      delayLongPress={HOLD_MS}
      testID={props.testID}
      style={[styles.row, props.style]}
    >
      <View style={[styles.marker, isSelected && { backgroundColor: props.marker }]} />
      <View style={[styles.text, { width: room }]}>
        <AppText
          numberOfLines={2}
          maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
          color={isSelected ? color.ink : color.secondary}
          style={[nameTextStyle(name, room / textScale), isSelected && styles.selected]}
        >
          {name}
        </AppText>
        <View style={styles.metrics}>{props.children}</View>
      </View>
    </PlainPressable>
  )
}

type MetricProps = { glyph: Glyph; figure: number | undefined }

/** An icon with a number. Hidden if `figure` is undefined. */
export function RowMetric({ glyph: Drawing, figure }: MetricProps) {
  const { secondary } = useTheme().color
  if (figure === undefined) return null
  return (
    <View style={styles.metric}>
      <Drawing color={secondary} size={icon.caret} />
      <AppText type="footnote" color={secondary} style={styles.figure}>
        {numberWording(figure)}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s2, paddingLeft: ROW_LEFT },
  marker: { width: MARKER_WIDTH, height: 32, borderRadius: MARKER_WIDTH / 2 },
  text: { gap: space.s1 },
  selected: { fontFamily: families.chivoMedium },
  metrics: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  metric: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  figure: { fontFamily: families.chivoItalic },
})
