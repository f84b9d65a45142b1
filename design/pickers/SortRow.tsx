import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { CheckIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useV2Theme } from '../theme/useV2Theme'
import { icon } from '../tokens'
import { AppText } from '../type/AppText'
import { families, textStyles } from '../type/typography'

type Props = {
  label: string
  selected: boolean
  isLast: boolean
  onPress(): void
  /** A control that belongs to this option, for instance its direction. */
  children?: ReactNode
  rowHeight: number
  /** The lines that the label may take. */
  lines: number
  /** Puts the control under the label, in a block of at least `extraHeight`. */
  stacked?: boolean
  extraHeight?: number
  testID?: string
}

/** One way to sort a list. */
export function SortRow({ label, selected, isLast, onPress, children, ...props }: Props) {
  const { rowHeight, lines, stacked = false, extraHeight = 0, testID } = props
  const { color } = useV2Theme()
  const wraps = lines > 1
  const height = wraps ? { minHeight: rowHeight } : { height: rowHeight }
  return (
    <View testID={testID} style={!stacked && styles.beside}>
      <FeedbackPressable
        target="row"
        role="radio"
        aria-checked={selected}
        aria-label={label}
        onPress={onPress}
        style={[styles.body, !stacked && styles.bodyBeside, height]}
      >
        <AppText
          numberOfLines={wraps ? undefined : 1}
          style={[styles.label, selected && styles.selected, { color: color.ink }]}
        >
          {label}
        </AppText>
        {selected && (
          <View aria-hidden>
            <CheckIcon color={color.accent} size={icon.mark} />
          </View>
        )}
      </FeedbackPressable>
      {stacked && children ? (
        <View style={[styles.block, { minHeight: extraHeight }]}>{children}</View>
      ) : (
        children
      )}
      {!isLast && <RowSeparator color={color.hairline} />}
    </View>
  )
}

const styles = StyleSheet.create({
  beside: { flexDirection: 'row', alignItems: 'center' },
  body: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: grid.margin,
  },
  bodyBeside: { flex: 1 },
  label: { ...textStyles.denseRowTitle, fontFamily: families.sans, flexShrink: 1 },
  selected: { fontFamily: families.sansSemiBold },
  block: { justifyContent: 'center', paddingHorizontal: grid.margin },
})
