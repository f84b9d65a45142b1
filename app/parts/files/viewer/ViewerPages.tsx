import { untouchable } from '@fendles/design/motion/untouchable'
import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react'
import { FlatList, useWindowDimensions, View } from 'react-native'
import { useViewerKeys } from './useViewerKeys'

export type ViewerPagesHandle = { goTo(index: number): void }

type Props<Page> = {
  ref?: Ref<ViewerPagesHandle>
  pages: readonly Page[]
  first: number
  /** The page that is shown. The Tab key must not reach the others, because the browser would turn to them. */
  index: number
  /** While an image is enlarged, dragging moves it instead of changing the page. */
  isZoomed: boolean
  onTurn(index: number): void
  renderPage(page: Page, index: number): ReactNode
}

export function ViewerPages<Page extends { id: string }>(props: Props<Page>) {
  const { ref, pages, first, index: shownIndex, isZoomed, onTurn, renderPage } = props
  const { width, height } = useWindowDimensions()
  const list = useRef<FlatList<Page>>(null)

  function goTo(index: number): void {
    if (!pages[index]) return
    // Not animated, because `onScroll` would report the previous page for half of the animation.
    list.current?.scrollToIndex({ index, animated: false })
    onTurn(index)
  }
  useImperativeHandle(ref, () => ({ goTo }))
  useViewerKeys({
    ArrowLeft: () => goTo(shownIndex - 1),
    ArrowRight: () => goTo(shownIndex + 1),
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
        onTurn(Math.max(0, Math.round(nativeEvent.contentOffset.x / width)))
      }}
      renderItem={({ item, index }) => (
        <View {...(index !== shownIndex && untouchable)} style={{ width, height }}>
          {renderPage(item, index)}
        </View>
      )}
    />
  )
}
