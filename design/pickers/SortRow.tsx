import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { CheckIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { PlainPressable } from '../motion/PlainPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { icon, space } from '../tokens'
import { AppText } from '../type/AppText'
import { useFontScale } from '../type/fontScale'
import { families, textStyles } from '../type/typography'

type Props = {
  label: string
  selected: boolean
  isLast: boolean
  onPress(): void
  /** An additional control for this option, such as its direction. */
  children?: ReactNode
}

/** At normal text size. */
const MIN_LABEL_WIDTH = 140

/** The control at the end moves below the label if there isn't enough room. */
export function SortRow({ label, selected, isLast, onPress, children }: Props) {
  const { color } = useTheme()
  const labelRoom = { flexBasis: MIN_LABEL_WIDTH * useFontScale() }
  return (
    <View style={styles.row}>
      <PlainPressable
        target="row"
        role="radio"
        aria-checked={selected}
        aria-label={label}
        onPress={onPress}
        style={[styles.body, labelRoom]}
      >
        <AppText style={[styles.label, selected && styles.selected, { color: color.ink }]}>
          {label}
        </AppText>
        {selected && (
          <View aria-hidden>
            <CheckIcon color={color.accent} size={icon.mark} />
          </View>
        )}
      </PlainPressable>
      {children && <View style={styles.control}>{children}</View>}
      {!isLast && <RowSeparator color={color.hairline} />}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  body: {
    flexGrow: 1,
    flexShrink: 1,
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.s3,
    paddingHorizontal: grid.margin,
    paddingVertical: space.s2,
  },
  label: { ...textStyles.denseRowTitle, fontFamily: families.sans, flexShrink: 1 },
  selected: { fontFamily: families.sansSemiBold },
  control: { marginLeft: 'auto', paddingHorizontal: grid.margin, paddingVertical: space.s1 },
})
