import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import type { Kind } from '@fendles/design/kinds'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { PagePicture } from '../files/PagePicture'

type Props = {
  kind: Kind
  /** An image stored on our server. */
  imageUrl: string | null
  /** For screen readers. */
  label: string
  style: StyleProp<ViewStyle>
}

export function KindPicture({ kind, imageUrl, label, style }: Props) {
  const theme = useTheme()
  const Glyph = kindGlyphs[kind]
  return (
    <View style={[styles.frame, { backgroundColor: kindTint(theme, kind) }, style]}>
      <PagePicture
        url={imageUrl}
        label={label}
        fallback={<Glyph color={kindMark(theme, kind)} size={32} />}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  frame: {
    borderRadius: radius.sm,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
})
