import { Image, StyleSheet, View } from 'react-native'
import { radius, size, space } from '../tokens'
import { CoverStrip } from './CoverStrip'

type Props = { covers: readonly string[]; photo?: string }

/** The pictures at the end of a card: covers, or else one photo. */
export function CompactPicture({ covers, photo }: Props) {
  if (covers.length > 0)
    return (
      <View style={[styles.beside, styles.covers]}>
        <CoverStrip covers={covers} gap={space.s1} picture={styles.cover} />
      </View>
    )
  if (!photo) return null
  return (
    <Image
      source={{ uri: photo }}
      accessibilityIgnoresInvertColors
      style={[styles.beside, styles.photo]}
    />
  )
}

const styles = StyleSheet.create({
  beside: { marginLeft: space.s3 },
  covers: { flexShrink: 1 },
  cover: { width: size.stripWidth, height: size.stripHeight, borderRadius: 6 },
  photo: { width: size.thumb, height: size.thumb, borderRadius: radius.sm },
})
