import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { ChevronGlyph } from '@fendles/design/rows/ChevronGlyph'
import { denseRowStyles } from '@fendles/design/rows/denseRowStyles'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  /** The path of the fendle. */
  title: string
  color: string | null
  onPress(): void
  /** The note through which the thing is on this fendle. Null if the thing itself was filed there. */
  fromNote?: { title: string; onPress(): void } | null
  testID?: string
}

export function OnFendleRow({ title, color, onPress, fromNote, testID }: Props) {
  const { ink, tertiary, hairline } = useTheme().color
  return (
    <View>
      <PlainPressable target="row" onPress={onPress} testID={testID} style={styles.row}>
        <View style={denseRowStyles.line}>
          {/* Two lines, because the fendle's own name is at the end of the path. */}
          <AppText numberOfLines={2} style={[denseRowStyles.title, styles.title, { color: ink }]}>
            {title}
          </AppText>
          {color && <View style={[denseRowStyles.fendleSquare, { backgroundColor: color }]} />}
          <View style={styles.chevron}>
            <ChevronGlyph color={tertiary} />
          </View>
        </View>
      </PlainPressable>
      {fromNote && (
        <PlainPressable
          target="row"
          onPress={fromNote.onPress}
          aria-label={`From the note ${fromNote.title}`}
          style={styles.note}
        >
          <AppText type="footnote" color={tertiary} numberOfLines={1}>
            from the note{' '}
            <AppText type="subhead" style={styles.name}>
              {fromNote.title}
            </AppText>
          </AppText>
        </PlainPressable>
      )}
      <RowSeparator color={hairline} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: layout.rowDense, justifyContent: 'center', paddingVertical: space.s2 },
  title: { flex: 1 },
  chevron: { marginLeft: space.s2 },
  note: { marginHorizontal: denseRowStyles.line.marginHorizontal, paddingBottom: space.s3 },
  name: { fontSize: 13 },
})
