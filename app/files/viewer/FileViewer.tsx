import { noteFilesRead } from '@fendles/client/reads/noteFiles'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { Stack } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { FlatList, StyleSheet, useWindowDimensions, View } from 'react-native'
import { leaveScreen } from '../../frame/navigation/leaveScreen'
import { useRead } from '../../library/useRead'
import { FilePage } from './FilePage'
import { ViewerBar } from './ViewerBar'

type Props = {
  noteId: string
  /** The one to begin with. */
  fileId: string
}

/** A note's files, one beside the other, each as large as the screen. */
export function FileViewer({ noteId, fileId }: Props) {
  const { data: files, isFetched } = useRead(noteFilesRead(noteId))
  const { width, height } = useWindowDimensions()
  const list = useRef<FlatList>(null)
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
    list.current?.scrollToIndex({ index })
    setChosen(index)
  }
  return (
    <ThemeProvider mode="dark">
      <Stack.Screen options={{ animation: 'fade' }} />
      <View style={styles.screen} testID="file-viewer">
        {shown && (
          <>
            <FlatList
              ref={list}
              data={files}
              keyExtractor={({ id }) => id}
              horizontal
              pagingEnabled
              scrollEnabled={files.length > 1 && !isZoomed}
              showsHorizontalScrollIndicator={false}
              initialScrollIndex={first}
              getItemLayout={(_, index) => ({ length: width, offset: width * index, index })}
              initialNumToRender={1}
              maxToRenderPerBatch={2}
              windowSize={3}
              scrollEventThrottle={32}
              onScroll={({ nativeEvent }) => {
                setChosen(Math.max(0, Math.round(nativeEvent.contentOffset.x / width)))
              }}
              renderItem={({ item, index }) => (
                <View style={{ width, height }}>
                  <FilePage file={item} isShown={index === at} onZoom={setZoomed} onClose={leave} />
                </View>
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
