import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import { AppText } from '@fendles/design'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import type { Kind } from '@fendles/design/kinds'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  kind: Kind
  title: string
  author?: string
  /** The address of a picture on our server. */
  url: string | undefined
  children?: ReactNode
  /** For covers with a label at the bottom. */
  withoutGlyph?: boolean
}

/**
 * A book cover or film poster. Text on it isn't enlarged, because it has to fit, and the list shows the same words
 * below.
 */
export function Cover({ kind, title, author, url, children, withoutGlyph = false }: Props) {
  const theme = useTheme()
  const Glyph = kindGlyphs[kind]
  const color = kindMark(theme, kind)
  return (
    <View aria-hidden style={[styles.cover, { backgroundColor: kindTint(theme, kind) }]}>
      <PagePicture
        url={url}
        fallback={
          <View style={styles.type}>
            <AppText allowFontScaling={false} numberOfLines={4} color={color} style={styles.title}>
              {title}
            </AppText>
            {author ? (
              <AppText type="caption" allowFontScaling={false} numberOfLines={1} color={color}>
                {author}
              </AppText>
            ) : null}
            {!withoutGlyph && (
              <View style={styles.glyph}>
                <Glyph color={color} size={icon.row} />
              </View>
            )}
          </View>
        }
      />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  cover: { width: '100%', aspectRatio: 2 / 3, borderRadius: 4, overflow: 'hidden' },
  type: { flex: 1, padding: 10, gap: space.s1 },
  title: { fontFamily: families.chivoExtraBold, fontSize: 15, lineHeight: 18, letterSpacing: -0.6 },
  glyph: { flex: 1, alignItems: 'flex-end', justifyContent: 'flex-end' },
})
