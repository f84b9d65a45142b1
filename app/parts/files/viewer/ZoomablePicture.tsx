import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { usePictureMotion } from './usePictureMotion'
import { VIEWER_BAR_HEIGHT } from './viewerBarHeight'

type Props = {
  address: string
  label: string
  onError(): void
  isShown: boolean
  onZoom(isZoomed: boolean): void
  onClose(): void
}

export function ZoomablePicture({ address, label, onError, ...page }: Props) {
  const { top } = useSafeAreaInsets()
  const { gesture, moving } = usePictureMotion(page)
  // Width divided by height. Null while the picture is loading.
  const [ratio, setRatio] = useState<number | null>(null)
  const [pageRatio, setPageRatio] = useState(0)
  const fullSide = ratio !== null && ratio > pageRatio ? styles.fullWidth : styles.fullHeight
  return (
    <GestureDetector gesture={gesture}>
      <Animated.View
        onLayout={({ nativeEvent: { layout } }) => setPageRatio(layout.width / layout.height)}
        style={[styles.page, { marginTop: top + VIEWER_BAR_HEIGHT }, moving]}
      >
        <Image
          source={{ uri: address }}
          // The file is on this device already. A cached copy would remain after the file is deleted.
          cachePolicy="none"
          contentFit={ratio === null ? 'contain' : 'cover'}
          accessibilityLabel={label}
          onLoad={({ source }) => setRatio(source.width / source.height || null)}
          onError={onError}
          style={ratio === null ? styles.loading : [styles.paper, fullSide, { aspectRatio: ratio }]}
        />
      </Animated.View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  loading: { width: '100%', height: '100%' },
  // Otherwise dark lines on a transparent ground couldn't be seen.
  paper: { backgroundColor: 'white' },
  fullWidth: { width: '100%' },
  fullHeight: { height: '100%' },
})
