import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { FendlesIcon, type Glyph, NotesKindIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

type Props = {
  /** Undefined until the notes were counted. */
  noteCount: number | undefined
  childCount: number
}

/** How much a fendle holds. */
export function RowMetrics({ noteCount, childCount }: Props) {
  return (
    <View style={styles.line}>
      {noteCount !== undefined && <Metric glyph={NotesKindIcon} figure={noteCount} />}
      {childCount > 0 && <Metric glyph={FendlesIcon} figure={childCount} />}
    </View>
  )
}

function Metric({ glyph: Drawing, figure }: { glyph: Glyph; figure: number }) {
  const { secondary } = useTheme().color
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
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  metric: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  figure: { fontFamily: families.chivoItalic },
})
