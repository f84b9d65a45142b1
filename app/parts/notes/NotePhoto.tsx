import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import type { ShownFile } from '../files/fileAddress'
import { useThumbnails } from '../files/useThumbnails'

type Props = { file: ShownFile; label: string; size: number }

/** A small square picture of a photo or video. Shows nothing if it can't be loaded. */
export function NotePhoto({ file, label, size }: Props) {
  const { stone, hairline } = useTheme().color
  const [thumbnail] = useThumbnails([file])
  if (thumbnail === 'missing') return null
  return (
    <View
      accessible
      role="img"
      aria-label={label}
      style={[
        styles.frame,
        { width: size, height: size, backgroundColor: stone, borderColor: hairline },
      ]}
    >
      {thumbnail && (
        <Image
          source={{ uri: thumbnail.data }}
          accessibilityIgnoresInvertColors
          style={StyleSheet.absoluteFill}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { borderRadius: radius.sm, borderWidth: 1, overflow: 'hidden' },
})
