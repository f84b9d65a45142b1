import type { NoteFile } from '@fendles/client/reads/noteFiles'
import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated from 'react-native-reanimated'
import { fileName } from '../noteFileTiles'
import { FileCard } from './FileCard'
import { usePictureMotion } from './usePictureMotion'

type Props = {
  file: NoteFile
  address: string
  onZoom(isZoomed: boolean): void
  onClose(): void
}

/** A picture that two fingers make larger, and that closes when it is pulled down. */
export function ZoomablePicture({ file, address, onZoom, onClose }: Props) {
  const [isBroken, setBroken] = useState(false)
  const { gesture, moving } = usePictureMotion({ onZoom, onClose })
  if (isBroken) return <FileCard file={file} problem="Couldn’t show this picture" />
  return (
    <GestureDetector gesture={gesture}>
      <Animated.View style={[styles.page, moving]}>
        <Image
          source={{ uri: address }}
          contentFit="contain"
          transition={150}
          accessibilityLabel={fileName(file)}
          onError={() => setBroken(true)}
          style={styles.page}
        />
      </Animated.View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
