import type { DraftFile } from '@fendles/client/note-text/unfinishedNote'
import { ClearIcon } from '@fendles/design/glyphs/icons'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { Modal, StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { FilePage } from '../../files/viewer/FilePage'
import { ViewerMark } from '../../files/viewer/ViewerMark'

type Props = { file: DraftFile; noteId: string; onClose(): void }

/** A file of the unfinished note, as large as the screen. The composer stays open under it. */
export function DraftFileViewer({ file, noteId, onClose }: Props) {
  const { top } = useSafeAreaInsets()
  const shown = { ...file, noteId, inline: 0, upload: 'waiting', problem: null } as const
  return (
    <Modal
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
      testID="draft-file-viewer"
    >
      <ThemeProvider mode="dark">
        <GestureHandlerRootView style={styles.screen}>
          <FilePage file={shown} isShown onZoom={() => {}} onClose={onClose} />
          <View style={[styles.close, { top }]}>
            <ViewerMark label="Close image viewer" glyph={ClearIcon} onPress={onClose} />
          </View>
        </GestureHandlerRootView>
      </ThemeProvider>
    </Modal>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'black' },
  close: { position: 'absolute', left: space.s2 },
})
