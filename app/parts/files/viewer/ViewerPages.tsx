import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react'
import { FlatList, useWindowDimensions, View } from 'react-native'
import { useViewerKeys } from './useViewerKeys'

export type ViewerPagesHandle = { goTo(index: number): void }

type Props<Page> = {
  ref?: Ref<ViewerPagesHandle>
  pages: readonly Page[]
  first: number
  /** While an image is enlarged, dragging moves it instead of changing the page. */
  isZoomed: boolean
  onTurn?(index: number): void
  renderPage(page: Page, index: number): ReactNode
}

export function ViewerPages<Page extends { id: string }>(props: Props<Page>) {
  const { ref, pages, first, isZoomed, onTurn, renderPage } = props
  const { width, height } = useWindowDimensions()
  const list = useRef<FlatList<Page>>(null)
  const currentIndex = useRef(first)

  function showPage(index: number): void {
    currentIndex.current = index
    onTurn?.(index)
  }
  function goTo(index: number): void {
    if (!pages[index]) return
    // Not animated, because `onScroll` would report the previous page for half of the animation.
    list.current?.scrollToIndex({ index, animated: false })
    showPage(index)
  }
  useImperativeHandle(ref, () => ({ goTo }))
  useViewerKeys({
    ArrowLeft: () => goTo(currentIndex.current - 1),
    ArrowRight: () => goTo(currentIndex.current + 1),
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
