import { withAlpha } from '@fendles/design/colour/colourText'
import { ClearIcon } from '@fendles/design/glyphs/icons'
import { useScreenInFront } from '@fendles/design/layers/screenInFront'
import { useBack } from '@fendles/design/layers/useBack'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { Modal, StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { ViewerButton } from './ViewerButton'

type Props = {
  onClose(): void
  testID: string
  /** The buttons for the previous and next picture. */
  steps?: ReactNode
  children: ReactNode
}

/** Pictures over the whole screen. The files of a saved note open in `FileViewer`, which is a page of its own. */
export function ViewerLayer({ onClose, testID, steps, children }: Props) {
  const { top } = useSafeAreaInsets()
  const isInFront = useScreenInFront()
  useBack(isInFront, onClose)
  return (
    <Modal
      visible={isInFront}
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
      testID={testID}
    >
      <ThemeProvider mode="dark">
        <GestureHandlerRootView style={styles.screen}>
          {children}
          <View style={[styles.steps, { top }]}>{steps}</View>
          <View style={[styles.close, { top }]}>
            <ViewerButton label="Close image viewer" glyph={ClearIcon} onPress={onClose} />
          </View>
        </GestureHandlerRootView>
      </ThemeProvider>
    </Modal>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'black' },
  steps: {
    position: 'absolute',
    alignSelf: 'center',
    borderRadius: radius.pill,
    // Keeps the buttons readable on top of images.
    backgroundColor: withAlpha('#000000', 0.6),
  },
  close: { position: 'absolute', left: space.s2 },
})
