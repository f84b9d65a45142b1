import { layout, space } from '@fendles/design/tokens'
import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import { useScrollToTop } from 'expo-router'
import { type ReactElement, type RefObject, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { ListCell } from './ListCell'
import { ScrollThumb } from './ScrollThumb'
import { screenColumn } from './screenColumn'
import { useFocusRoom } from './useFocusRoom'
import { useFrameInsets } from './useFrameInsets'
import { useFrameScroller } from './useFrameScroller'
import { useRowOrder } from './useRowOrder'

type Props<Row> = Pick<
  FlashListProps<Row>,
  | 'data'
  | 'keyExtractor'
  | 'getItemType'
  | 'onEndReached'
  | 'extraData'
  | 'viewabilityConfig'
  | 'onViewableItemsChanged'
> & {
  renderRow(row: Row): ReactElement | null
  /** Scrolls away over the rows. */
  head?: ReactElement
  /** Under the last row, or in place of all. */
  foot?: ReactElement
  /** The rows in view stay where they are when others come or go above them. */
  keepsScroll?: boolean
  /** Of several lists side by side, whether it is the one in view. */
  isInFront?: boolean
  ref?: RefObject<FlashListRef<Row> | null>
  /** How many rows it begins with. High ones take less to fill the screen, and longer to draw. */
  rowsAtOnce?: number
  /** Says of a row where in the list it is, for whoever goes through a long one by its thumb. */
  scrollLabel?(row: Row): string | null
  testID?: string
}

/** With more rows than this, a list has a thumb. */
const LONG_LIST = 100

/** Some more than a screen holds. */
const ROWS_AT_ONCE = 20

// Its type would forget what the rows are.
const AnimatedList = Animated.createAnimatedComponent(FlashList) as unknown as typeof FlashList

/** The long list of a `ScreenFrame`, clear of the chrome above and below it. */
export function FrameList<Row>({ renderRow, head, foot, ...props }: Props<Row>) {
  const { keepsScroll = false, isInFront = true, scrollLabel, ref, ...others } = props
  const { rowsAtOnce = ROWS_AT_ONCE, ...list } = others
  const { top, pinnedTop, bottom } = useFrameInsets()
  const ownRef = useRef<FlashListRef<Row>>(null)
  const scroll = ref ?? ownRef
  const nothing = useRef(null)
  useScrollToTop(isInFront ? scroll : nothing)
  useRowOrder(scroll, list.data)
  useFocusRoom(scroll)
  const isLong = (list.data?.length ?? 0) > LONG_LIST
  const labelForScroll = () => {
    const row = list.data?.[scroll.current?.getFirstVisibleIndex() ?? -1]
    return (row && scrollLabel?.(row)) ?? null
  }
  return (
    <>
      <AnimatedList
        ref={scroll}
        {...list}
        {...useFrameScroller({ isInFront, list: scroll })}
        CellRendererComponent={ListCell}
        renderItem={({ item }) => <View style={styles.column}>{renderRow(item)}</View>}
        ListHeaderComponent={head && <View style={styles.column}>{head}</View>}
        ListFooterComponent={foot && <View style={styles.column}>{foot}</View>}
        onEndReachedThreshold={1}
        // By itself it begins with two rows at a time, and lays out the whole page after each step.
        overrideProps={{ initialDrawBatchSize: rowsAtOnce }}
        // By itself it would scroll a page that just opened down to what was read first.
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
