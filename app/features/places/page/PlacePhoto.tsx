import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { usePagePicture } from '@fendles/app/parts/files/usePagePicture'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { Image, StyleSheet, View } from 'react-native'

type Props = {
  url: string
  source: string | null
  name: string
}

export function PlacePhoto({ url, source, name }: Props) {
  const { stone, tertiary } = useTheme().color
  const { uri, ...events } = usePagePicture(url)
  if (uri === null) return null
  return (
    <View style={[documentStyles.margins, documentStyles.band, styles.photo]}>
      <Image
        {...events}
        source={{ uri }}
        resizeMode="cover"
        aria-label={name}
        accessibilityIgnoresInvertColors
        style={[styles.picture, { backgroundColor: stone }]}
      />
      {source && (
        <AppText type="caption" color={tertiary}>
          {source}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  photo: { gap: space.s1 },
  picture: { width: '100%', height: 200, borderRadius: radius.lg },
})
