import { AppText } from '@fendles/design'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { icon } from '@fendles/design/tokens'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import type { MarkRow } from './recentCard'

type Props = { row: MarkRow; color: string }

export function NoteMarkRow({ row: { marks, overflow }, color }: Props) {
  return (
    <View aria-hidden style={styles.row}>
      {marks.map(({ name, count }) => {
        const KindGlyph = kindGlyphs[name]
        return (
          <View key={name} style={styles.mark}>
            <KindGlyph color={color} size={icon.mark} />
            {count !== null && <Figure color={color} text={`${count}`} />}
          </View>
        )
      })}
      {overflow && <Figure color={color} text={`+${overflow.hidden}`} />}
    </View>
  )
}

function Figure({ color, text }: { color: string; text: string }) {
  return (
    <AppText
      color={color}
      tabular
      maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
      style={styles.figure}
    >
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 7, flexShrink: 0 },
  mark: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  figure: { fontFamily: families.sansSemiBold, fontSize: 11, lineHeight: 15 },
})
