// Nothing uses this yet.

import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { StyleSheet, View } from 'react-native'
import type { Kind } from '../kinds'
import { onPigment } from '../pigments'
import { kindMark } from '../theme/theme'
import { useTheme } from '../theme/useTheme'
import { icon } from '../tokens'
import { AppText } from '../type/AppText'
import { kindGlyphs } from './kindGlyphs'

type Item = { kind: Kind; count?: number }

type Props = {
  items: readonly Item[]
  /** Whether the row is on a solid pigment colour. */
  onBlock?: boolean
  testID?: string
}

export function GlyphRow({ items, onBlock = false, testID }: Props) {
  const theme = useTheme()
  if (items.length === 0) return null
  return (
    <View testID={testID} style={styles.row}>
      {items.map(({ kind, count }) => {
        const KindGlyph = kindGlyphs[kind]
        const mark = kindMark(theme, kind)
        const word = libraryKinds[kind].wording.label.toLowerCase()
        return (
          <View
            key={kind}
            accessible
            role="img"
            aria-label={count === undefined ? word : `${count} ${word}`}
            style={styles.item}
          >
            <KindGlyph color={onBlock ? onPigment.glyph : mark} size={icon.mark} />
            {count !== undefined && (
              <AppText type="footnote" color={onBlock ? onPigment.body : mark} tabular>
                {count}
              </AppText>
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
