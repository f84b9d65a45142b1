import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { usePagePicture } from '@fendles/app/parts/files/usePagePicture'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { skipToken, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { isWideEnough } from './websiteModel'

type Props = {
  url: string
  /** The picture's own width. Null if unknown. */
  width: number | null
}

/** Hidden if the picture is too small for the page or can't be loaded. */
export function WebsiteHero({ url, width }: Props) {
  const { stone } = useTheme().color
  const [boxWidth, setBoxWidth] = useState(0)
  const { uri, ...events } = usePagePicture(url)
  const { data: measured } = useQuery({
    queryKey: ['pictureSize', url],
    queryFn: width === null ? () => Image.getSize(url) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
  const pictureWidth = width ?? measured?.width ?? 0
  const isShown = uri !== null && boxWidth > 0 && isWideEnough(pictureWidth, boxWidth)
  return (
    <View
      aria-hidden
      style={documentStyles.margins}
      onLayout={({ nativeEvent }) => setBoxWidth(nativeEvent.layout.width)}
    >
      {isShown && (
        <Image
          {...events}
          source={{ uri }}
          resizeMode="cover"
          testID="website-hero"
          style={[styles.picture, { backgroundColor: stone }]}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  picture: { width: '100%', height: 240, borderRadius: radius.lg, marginBottom: space.s4 },
})
