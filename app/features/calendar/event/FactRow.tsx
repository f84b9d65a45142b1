import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { ChevronGlyph } from '@fendles/design/rows/ChevronGlyph'
import { ROW_HEIGHTS } from '@fendles/design/rows/denseRowLayout'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  label: string
  value?: string
  spokenLabel?: string
  /** The row offers to add something that isn't set yet. */
  isOffer?: boolean
  onPress?(): void
  testID: string
}

export function FactRow({ label, value, isOffer = false, onPress, testID, ...props }: Props) {
  const { accent, ink, secondary, tertiary, hairline } = useTheme().color
  const spokenLabel = props.spokenLabel ?? (value ? `${label}, ${value}` : label)
  const content = (
    <>
      <View style={styles.text}>
        <AppText type="name" color={isOffer ? accent : ink} style={styles.label}>
          {label}
        </AppText>
        {value !== undefined && (
          <AppText type="subhead" tabular color={secondary} style={styles.value}>
            {value}
          </AppText>
        )}
      </View>
      {onPress && <ChevronGlyph color={tertiary} />}
    </>
  )
  const rowStyle = [styles.row, { borderBottomColor: hairline }]
  if (!onPress) {
    return (
      <View accessible aria-label={spokenLabel} testID={testID} style={rowStyle}>
        {content}
      </View>
    )
  }
  return (
    <PlainPressable
      target="row"
      aria-label={spokenLabel}
      onPress={onPress}
      testID={testID}
      style={rowStyle}
    >
      {content}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    minHeight: ROW_HEIGHTS.single,
    marginHorizontal: grid.margin,
    paddingVertical: space.s2,
    borderBottomWidth: StyleSheet.hairlineWidth,
    // With rounded corners, the separator would bend at its ends.
    borderRadius: 0,
  },
  text: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: space.s4,
  },
  label: { flexGrow: 1 },
  value: { maxWidth: '100%' },
})
