import { isInNote, type NoteFile, noteFilesRead } from '@fendles/client/reads/noteFiles'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { Stack } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { type FlatList, StyleSheet, View } from 'react-native'
import { leaveScreen } from '../../../base/frame/navigation/leaveScreen'
import { useRead } from '../../../base/library/useRead'
import { FilePage } from './FilePage'
import { ViewerBar } from './ViewerBar'
import { ViewerPages } from './ViewerPages'

type Props = {
  noteId: string
  /** The one to begin with. */
  fileId: string
}

/** A note's files, one beside the other, each as large as the screen. */
export function FileViewer({ noteId, fileId }: Props) {
  const { data: all, isFetched } = useRead(noteFilesRead(noteId))
  // The words may not be saved yet with the file that was pressed in them.
  const files = all.filter((file) => isInNote(file) || file.id === fileId)
  const list = useRef<FlatList<NoteFile>>(null)
  const [chosen, setChosen] = useState<number | null>(null)
  const [isZoomed, setZoomed] = useState(false)
  const leave = () => leaveScreen(`/note/${noteId}`)

  const first = Math.max(
    0,
    files.findIndex(({ id }) => id === fileId),
  )
  const at = Math.min(chosen ?? first, files.length - 1)
  const shown = files[at]

  const isEmpty = isFetched && files.length === 0
  useEffect(() => {
    if (isEmpty) leaveScreen(`/note/${noteId}`)
  }, [isEmpty, noteId])

  function show(index: number): void {
    // On a slow way there, the marks over the file would still be about the one before.
    list.current?.scrollToIndex({ index, animated: false })
    setChosen(index)
  }
  return (
    <ThemeProvider mode="dark">
      <Stack.Screen options={{ animation: 'fade' }} />
      <View style={styles.screen} testID="file-viewer">
        {shown && (
          <>
            <ViewerPages
              ref={list}
              pages={files}
              first={first}
              isZoomed={isZoomed}
              onTurn={setChosen}
              renderPage={(file, index) => (
                <FilePage file={file} isShown={index === at} onZoom={setZoomed} onClose={leave} />
              )}
            />
            <ViewerBar file={shown} at={at} count={files.length} onShow={show} onClose={leave} />
          </>
        )}
      </View>
    </ThemeProvider>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'black' },
})
