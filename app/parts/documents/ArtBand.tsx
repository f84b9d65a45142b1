import { AppText } from '@fendles/design'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import type { Kind } from '@fendles/design/kinds'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'
import type { FactBand } from './factBand'
import { useTitleEnd } from './titleEnd'

type Props = {
  /** Gives the band its colour, and its glyph where there is no picture. */
  kind: Kind
  /** A picture that our server keeps. */
  imageUrl: string | null
  title: string
  metaLine?: string | null
  /** How long the line of facts may get. Zero: as long as it is. */
  metaLines?: number
  tiles?: FactBand['tiles']
}

/** The head of a page of a book, film or product: its picture, with name and facts beside it. */
export function ArtBand({ title, metaLine, metaLines = 1, tiles = [], ...art }: Props) {
  const { secondary } = useTheme().color
  return (
    <View onLayout={useTitleEnd()} style={[documentStyles.margins, styles.band]}>
      <Art {...art} title={title} />
      <View style={styles.words}>
        <AppText type="blockTitle" role="heading" aria-level={1} numberOfLines={3}>
          {title}
        </AppText>
        {metaLine ? (
          <AppText type="footnote" color={secondary} numberOfLines={metaLines || undefined}>
            {metaLine}
          </AppText>
        ) : null}
        {tiles.length > 0 && (
          <View style={styles.tiles}>
            {tiles.map((tile) => (
              <FactTile key={tile.label} kind={art.kind} {...tile} />
            ))}
          </View>
        )}
      </View>
    </View>
  )
}

function Art({ kind, imageUrl, title }: Pick<Props, 'kind' | 'imageUrl' | 'title'>) {
  const theme = useTheme()
  const [failedUrl, setFailedUrl] = useState<string | null>(null)
  const Glyph = kindGlyphs[kind]
  return (
    <View style={[styles.art, { backgroundColor: kindTint(theme, kind) }]}>
      {imageUrl !== null && imageUrl !== failedUrl ? (
        <Image
          source={{ uri: imageUrl }}
          resizeMode="cover"
          accessible
          aria-label={title}
          onError={() => setFailedUrl(imageUrl)}
          style={StyleSheet.absoluteFill}
        />
      ) : (
        <Glyph color={kindMark(theme, kind)} size={32} />
      )}
    </View>
  )
}

function FactTile({ kind, label, value }: { kind: Kind; label: string; value: string }) {
  const theme = useTheme()
  return (
    <View
      accessible
      aria-label={`${label}: ${value}`}
      style={[styles.tile, { backgroundColor: kindTint(theme, kind) }]}
    >
      <AppText type="caption" color={theme.color.secondary}>
        {label}
      </AppText>
      <AppText type="headline">{value}</AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  band: { flexDirection: 'row', gap: space.s4 },
  art: {
    width: 116,
    aspectRatio: 2 / 3,
    borderRadius: radius.sm,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, gap: space.s2 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, marginTop: space.s1 },
  tile: {
    flexGrow: 1,
    paddingHorizontal: space.s3,
    paddingVertical: space.s2,
    borderRadius: radius.sm,
  },
})
