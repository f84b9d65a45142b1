import { DocumentMetaLine, DocumentTitle } from '@fendles/app/parts/documents/DocumentHead'
import { KindPicture } from '@fendles/app/parts/documents/KindPicture'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { grid } from '@fendles/design/grid'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = { name: string; byline: string | null; imageUrl: string | null }

export function ProductHead({ name, byline, imageUrl }: Props) {
  const theme = useTheme()
  const Glyph = kindGlyphs.product
  return (
    <>
      {imageUrl && (
        <KindPicture kind="product" imageUrl={imageUrl} label={name} style={styles.picture} />
      )}
      <View style={[styles.badge, { backgroundColor: kindTint(theme, 'product') }]}>
        <Glyph color={kindMark(theme, 'product')} size={icon.mark} />
      </View>
      <DocumentTitle title={name} />
      {byline && <DocumentMetaLine text={byline} lines={2} />}
    </>
  )
}

const styles = StyleSheet.create({
  picture: { height: 240, marginHorizontal: grid.margin, marginBottom: space.s4, borderRadius: 20 },
  badge: {
    width: 30,
    height: 30,
    marginHorizontal: grid.margin,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
