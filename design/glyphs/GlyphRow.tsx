import { StyleSheet, View } from 'react-native'
import type { Kind } from '../kinds'
import { onPigment } from '../pigments'
import { type DesignTheme, kindMark } from '../theme/designTheme'
import { icon } from '../tokens'
import { V2Text } from '../type/V2Text'
import { kindGlyphs } from './kindGlyphs'

type Item = { kind: Kind; count?: number }

type Props = {
  theme: DesignTheme
  items: readonly Item[]
  /** The row stands on a pigment's fill. */
  onBlock?: boolean
  testID?: string
}

/** What something holds, as small glyphs: three notes, a recipe, a place. */
export function GlyphRow({ theme, items, onBlock = false, testID }: Props) {
  if (items.length === 0) return null
  return (
    <View testID={testID} style={styles.row}>
      {items.map(({ kind, count }) => {
        const KindGlyph = kindGlyphs[kind]
        const mark = kindMark(theme, kind)
        return (
          <View
            key={kind}
            accessible
            role="img"
            aria-label={count === undefined ? kind : `${count} ${kind}`}
            style={styles.item}
          >
            <KindGlyph color={onBlock ? onPigment.glyph : mark} size={icon.mark} />
            {count !== undefined && (
              <V2Text style="footnote" color={onBlock ? onPigment.body : mark} tabular>
                {count}
              </V2Text>
            )}
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  item: { flexDirection: 'row', alignItems: 'center', gap: 3 },
})
