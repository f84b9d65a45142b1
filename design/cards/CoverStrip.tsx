import { Image, StyleSheet, View } from 'react-native'

type Props = {
  /** Addresses of pictures; the first three are shown. */
  covers: readonly string[]
  gap: number
  picture: { width: number; height: number; borderRadius: number }
}

/** Small covers side by side, as many as there is room for. They keep their colours when the phone inverts the screen's. */
export function CoverStrip({ covers, gap, picture }: Props) {
  return (
    <View style={[styles.strip, { gap, height: picture.height }]}>
      {covers.slice(0, 3).map((uri, index) => (
        <Image
          // biome-ignore lint/suspicious/noArrayIndexKey: two covers may have the same address
          key={index}
          source={{ uri }}
          accessibilityIgnoresInvertColors
          style={picture}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  // A cover without room moves to a second line, out of sight.
  strip: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    overflow: 'hidden',
  },
})
