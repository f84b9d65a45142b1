import { AppText } from '@fendles/design'
import type { Kind } from '@fendles/design/kinds'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { Image, StyleSheet, View } from 'react-native'
import { usePagePicture } from '../files/usePagePicture'
import { siteLetter } from './websiteWording'

type Props = {
  /** The icon as stored on our server. */
  iconUrl: string | null | undefined
  name: string
  kind: Kind
  side?: number
}

/** The icon of a website, or the first letter of `name`. */
export function SiteMark({ iconUrl, name, kind, side = 16 }: Props) {
  const theme = useTheme()
  const { uri, ...events } = usePagePicture(iconUrl)
  const shape = { width: side, height: side, borderRadius: Math.round((side * 3) / 16) }
  if (uri !== null) {
    return (
      <Image
        {...events}
        source={{ uri }}
        resizeMode="cover"
        accessibilityIgnoresInvertColors
        style={shape}
      />
    )
  }
  const fontSize = Math.round((side * 9) / 16)
  return (
    <View aria-hidden style={[styles.square, shape, { backgroundColor: kindTint(theme, kind) }]}>
      <AppText
        color={kindMark(theme, kind)}
        // Must fit the square, whatever the text size.
        allowFontScaling={false}
        style={{ fontFamily: families.sansSemiBold, fontSize, lineHeight: side }}
      >
        {siteLetter(name)}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({ square: { alignItems: 'center', overflow: 'hidden' } })
