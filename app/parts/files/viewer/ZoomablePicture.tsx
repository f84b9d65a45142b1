import { Image } from 'expo-image'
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
  return (
    <GestureDetector gesture={gesture}>
      <Animated.View style={[styles.page, { marginTop: top + VIEWER_BAR_HEIGHT }, moving]}>
        <Image
          source={{ uri: address }}
          // The file is on this device already. A cached copy would remain after the file is deleted.
          cachePolicy="none"
          contentFit="contain"
          transition={150}
          accessibilityLabel={label}
          onError={onError}
          style={styles.page}
        />
      </Animated.View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
