import { AppText } from '@fendles/design'
import type { Kind } from '@fendles/design/kinds'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'
import { KindPicture } from './KindPicture'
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
}

/** The head of a page of a book or film: its picture, with name and facts beside it. */
export function ArtBand({ title, metaLine, metaLines = 1, ...art }: Props) {
  const { secondary } = useTheme().color
  return (
    <View onLayout={useTitleEnd()} style={[documentStyles.margins, styles.band]}>
      <KindPicture {...art} label={title} style={styles.art} />
      <View style={styles.words}>
        <AppText type="blockTitle" role="heading" aria-level={1} numberOfLines={3}>
          {title}
        </AppText>
        {metaLine ? (
          <AppText type="footnote" color={secondary} numberOfLines={metaLines || undefined}>
            {metaLine}
          </AppText>
        ) : null}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  band: { flexDirection: 'row', alignItems: 'flex-start', gap: space.s4 },
  art: { width: 116, aspectRatio: 2 / 3 },
  words: { flex: 1, gap: space.s2 },
})
