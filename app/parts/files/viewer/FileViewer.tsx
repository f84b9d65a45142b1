import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { useFreshRead, useRead } from '@fendles/app/base/library/useRead'
import { isInNote, noteFilesRead } from '@fendles/client/reads/files/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { Stack } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { fileName } from '../noteFileTiles'
import { FilePage } from './FilePage'
import { useViewerKeys } from './useViewerKeys'
import { ViewerBar } from './ViewerBar'
import { ViewerPages, type ViewerPagesHandle } from './ViewerPages'

type Props = {
  noteId: NoteId
  fileId: string
  /** The page at which a document opens. */
  firstPage?: number
}

export function FileViewer({ noteId, fileId, firstPage }: Props) {
  const { data: all } = useRead(noteFilesRead(noteId))
  // Includes a file that was just added to the text, even if the text isn't saved yet.
  const files = all.filter((file) => isInNote(file) || (file.id === fileId && file.upload !== null))
  const pages = useRef<ViewerPagesHandle>(null)
  const [chosen, setChosen] = useState<number | null>(null)
  const [isZoomed, setZoomed] = useState(false)
  const leave = () => leaveScreen(`/note/${noteId}`)
  useViewerKeys({ Escape: leave })

  const first = Math.max(
    0,
    files.findIndex(({ id }) => id === fileId),
  )
  const currentIndex = Math.min(chosen ?? first, files.length - 1)
  const currentFile = files[currentIndex]

  const isEmpty = useFreshRead(noteFilesRead(noteId)) !== null && files.length === 0
  useEffect(() => {
    if (isEmpty) leaveScreen(`/note/${noteId}`)
  }, [isEmpty, noteId])

  return (
    <ThemeProvider mode="dark">
      <Stack.Screen options={{ animation: 'fade' }} />
      <View style={styles.screen} testID="file-viewer">
        {currentFile && (
          <>
            <PageTitle title={fileName(currentFile)} />
            <ViewerPages
              ref={pages}
              pages={files}
              first={first}
              index={currentIndex}
              isZoomed={isZoomed}
              onTurn={setChosen}
              renderPage={(file, index) => (
                <FilePage
                  file={file}
                  firstPage={file.id === fileId ? firstPage : undefined}
                  isShown={index === currentIndex}
                  onZoom={setZoomed}
                  onClose={leave}
                />
              )}
            />
            <ViewerBar
              file={currentFile}
              index={currentIndex}
              count={files.length}
              onShow={(index) => pages.current?.goTo(index)}
              onClose={leave}
            />
          </>
        )}
      </View>
    </ThemeProvider>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'black' },
})
