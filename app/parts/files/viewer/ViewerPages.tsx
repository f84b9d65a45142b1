import type { ReactNode, Ref } from 'react'
import { FlatList, useWindowDimensions, View } from 'react-native'

type Props<Page> = {
  ref?: Ref<FlatList<Page>>
  pages: readonly Page[]
  /** The place of the one to begin with. */
  first: number
  /** While a picture is larger than the screen, fingers move that instead. */
  isZoomed: boolean
  onTurn?(at: number): void
  renderPage(page: Page, at: number): ReactNode
}

/** Pages as large as the screen, one beside the other. */
export function ViewerPages<Page extends { id: string }>(props: Props<Page>) {
  const { ref, pages, first, isZoomed, onTurn, renderPage } = props
  const { width, height } = useWindowDimensions()
  return (
    <FlatList
      ref={ref}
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
        onTurn?.(Math.max(0, Math.round(nativeEvent.contentOffset.x / width)))
      }}
      renderItem={({ item, index }) => (
        <View style={{ width, height }}>{renderPage(item, index)}</View>
      )}
    />
  )
}
