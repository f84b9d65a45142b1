import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import type { Kind } from '@fendles/design/kinds'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

/** The heights are relative to the other rows, and the widths to the other tiles of the row. */
const ROWS: { height: number; tiles: [Kind, number][] }[] = [
  {
    height: 3,
    tiles: [
      ['recipe', 3],
      ['place', 2],
    ],
  },
  {
    height: 2,
    tiles: [
      ['book', 1],
      ['event', 1],
      ['movie_tv', 1],
    ],
  },
  {
    height: 3,
    tiles: [
      ['article_paper', 2],
      ['note', 3],
    ],
  },
]

export function WelcomePicture() {
  return (
    <View aria-hidden style={styles.shelf}>
      {ROWS.map(({ height, tiles }) => (
        <View key={tiles.join()} style={[styles.row, { flexGrow: height }]}>
          {tiles.map(([kind, width]) => (
            <Tile key={kind} kind={kind} width={width} />
          ))}
        </View>
      ))}
    </View>
  )
}

function Tile({ kind, width }: { kind: Kind; width: number }) {
  const theme = useTheme()
  const Glyph = kindGlyphs[kind]
  return (
    <View style={[styles.tile, { flexGrow: width, backgroundColor: kindTint(theme, kind) }]}>
      <Glyph color={kindMark(theme, kind)} size={32} />
    </View>
  )
}

const GAP = 10

const styles = StyleSheet.create({
  shelf: { flex: 1, minHeight: 150, maxHeight: 360, maxWidth: 420, gap: GAP },
  row: { flexDirection: 'row', flexBasis: 0, gap: GAP },
  tile: {
    flexBasis: 0,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.xl,
  },
})
