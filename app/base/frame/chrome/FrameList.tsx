import { layout, space } from '@fendles/design/tokens'
import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import { useScrollToTop } from 'expo-router'
import { type ReactElement, type RefObject, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { ListCell } from './ListCell'
import { ScrollThumb } from './ScrollThumb'
import { screenColumn } from './screenColumn'
import { useFrameInsets } from './useFrameInsets'
import { useFrameScroller } from './useFrameScroller'
import { useRowFocus } from './useRowFocus'
import { useRowOrder } from './useRowOrder'
import { useScreenReader } from './useScreenReader'

type Props<Row> = Pick<
  FlashListProps<Row>,
  | 'data'
  | 'getItemType'
  | 'onEndReached'
  | 'extraData'
  | 'viewabilityConfig'
  | 'onViewableItemsChanged'
> & {
  keyExtractor(row: Row): string
  renderRow(row: Row): ReactElement | null
  head?: ReactElement
  foot?: ReactElement
  /** Keeps the visible rows in place when rows are added or removed above them. */
  keepsScroll?: boolean
  /** For several lists side by side: whether this one is visible. */
  isInFront?: boolean
  ref?: RefObject<FlashListRef<Row> | null>
  /** How many rows to render first. Use fewer for tall rows, which take longer. */
  rowsAtOnce?: number
  /** A label for the row, such as "March 2025", shown while the person drags the scroll thumb. */
  scrollLabel?(row: Row): string | null
  testID?: string
}

const MAX_ROWS_WITHOUT_THUMB = 100

/** Slightly more than fit on a screen. */
const ROWS_AT_ONCE = 20

// `createAnimatedComponent` would lose the type of the rows.
const AnimatedList = Animated.createAnimatedComponent(FlashList) as unknown as typeof FlashList

export function FrameList<Row>({ renderRow, head, foot, ...props }: Props<Row>) {
  const { keepsScroll = false, isInFront = true, scrollLabel, ref, ...others } = props
  const { rowsAtOnce = ROWS_AT_ONCE, ...list } = others
  const { keyExtractor } = list
  const { top, pinnedTop, bottom } = useFrameInsets()
  const ownRef = useRef<FlashListRef<Row>>(null)
  const scroll = ref ?? ownRef
  const nothing = useRef(null)
  useScrollToTop(isInFront ? scroll : nothing)
  useRowOrder(scroll, list.data)
  const { onRowFocus, ...rows } = useRowFocus(list)
  // On phones, nothing tells which row a screen reader is at, so no two rows may share an element.
  const hasScreenReader = useScreenReader()
  const isLong = (list.data?.length ?? 0) > MAX_ROWS_WITHOUT_THUMB
  const labelForScroll = () => {
    const row = list.data?.[scroll.current?.getFirstVisibleIndex() ?? -1]
    return (row && scrollLabel?.(row)) ?? null
  }
  return (
    <>
      <AnimatedList
        ref={scroll}
        {...list}
        {...rows}
        {...useFrameScroller({ isInFront })}
        CellRendererComponent={ListCell}
        renderItem={({ item }) => (
          <View
            key={hasScreenReader ? keyExtractor(item) : undefined}
            onFocus={() => onRowFocus(item)}
            style={styles.column}
          >
            {renderRow(item)}
          </View>
        )}
        ListHeaderComponent={head && <View style={styles.column}>{head}</View>}
        ListFooterComponent={foot && <View style={styles.column}>{foot}</View>}
        onEndReachedThreshold={1}
        // By default the list renders and measures its first rows two at a time.
        overrideProps={{ initialDrawBatchSize: rowsAtOnce }}
        // By default, rows added at the top are hidden, because the list scrolls down past them.
        maintainVisibleContentPosition={{ disabled: !keepsScroll }}
        showsVerticalScrollIndicator={!isLong}
        keyboardShouldPersistTaps="handled"
        contentInsetAdjustmentBehavior="never"
        scrollIndicatorInsets={{ top: pinnedTop, bottom }}
        contentContainerStyle={{ paddingTop: top + space.s2, paddingBottom: bottom }}
      />
      {isLong && isInFront && (
        <ScrollThumb
          onScrollTo={(offset) => scroll.current?.scrollToOffset({ offset, animated: false })}
          scrollLabel={labelForScroll}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({ column: { ...screenColumn, paddingHorizontal: layout.gutter } })
