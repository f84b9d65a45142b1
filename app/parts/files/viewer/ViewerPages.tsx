import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react'
import { FlatList, useWindowDimensions, View } from 'react-native'
import { useViewerKeys } from './useViewerKeys'

export type ViewerPagesHandle = { goTo(at: number): void }

type Props<Page> = {
  ref?: Ref<ViewerPagesHandle>
  pages: readonly Page[]
  /** The index of the first page to show. */
  first: number
  /** While an image is enlarged, dragging moves it instead of changing the page. */
  isZoomed: boolean
  onTurn?(at: number): void
  renderPage(page: Page, index: number): ReactNode
}

/** Full-screen pages that can be swiped. */
export function ViewerPages<Page extends { id: string }>(props: Props<Page>) {
  const { ref, pages, first, isZoomed, onTurn, renderPage } = props
  const { width, height } = useWindowDimensions()
  const list = useRef<FlatList<Page>>(null)
  const shown = useRef(first)

  function showPage(at: number): void {
    shown.current = at
    onTurn?.(at)
  }
  function goTo(at: number): void {
    if (!pages[at]) return
    // Without animation, because the buttons would refer to the previous file during it.
    list.current?.scrollToIndex({ index: at, animated: false })
    showPage(at)
  }
  useImperativeHandle(ref, () => ({ goTo }))
  useViewerKeys({
    ArrowLeft: () => goTo(shown.current - 1),
    ArrowRight: () => goTo(shown.current + 1),
  })
  return (
    <FlatList
      ref={list}
      data={pages}
      keyExtractor={({ id }) => id}
      horizontal
      pagingEnabled
      scrollEnabled={pages.length > 1 && !isZoomed}
      showsHorizontalScrollIndicator={false}
      initialScrollIndex={first}
      getItemLayout={(_, index) => ({ length: width, offset: width * index, index })}
      initialNumToRender={1}
      maxToRenderPerBatch={2}
      windowSize={3}
      scrollEventThrottle={32}
      onScroll={({ nativeEvent }) => {
        showPage(Math.max(0, Math.round(nativeEvent.contentOffset.x / width)))
      }}
      renderItem={({ item, index }) => (
        <View style={{ width, height }}>{renderPage(item, index)}</View>
      )}
    />
  )
}
