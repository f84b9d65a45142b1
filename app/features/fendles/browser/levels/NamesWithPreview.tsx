import { ListCell } from '@fendles/app/base/frame/chrome/ListCell'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useRowOrder } from '@fendles/app/base/frame/chrome/useRowOrder'
import { useScrollEnd } from '@fendles/app/base/frame/chrome/useScrollEnd'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { layout, space } from '@fendles/design/tokens'
import { FlashList, type FlashListRef } from '@shopify/flash-list'
import { useEffect, useEffectEvent, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { NameListProps } from './NameListProps'

/** A list in one column, for small screens, large text or screen readers. The preview is below the selected row. */
export function NamesWithPreview<Row extends { id: string }>(props: NameListProps<Row>) {
  const { rows, selectedId, columns, scrollAnchor, isInteractive, onScrolled, onTap } = props
  const { anchorId, anchorOffset } = scrollAnchor
  const { bottom } = useFrameInsets()
  const list = useRef<FlashListRef<Row>>(null)
  const isReduced = useReducedMotion()
  useRowOrder(list, rows)

  const reportScroll = () => {
    if (!isInteractive || !list.current) return
    const scrolled = list.current.getAbsoluteLastScrollOffset() - list.current.getFirstItemOffset()
    const first = list.current.getFirstVisibleIndex()
    const top = list.current.getLayout(first)?.y ?? scrolled
    onScrolled({
      anchorId: rows[first]?.id ?? null,
      anchorOffset: Math.max(0, scrolled - top),
    })
  }
  useScrollEnd(reportScroll)

  const shownId = useRef(selectedId)
  const scrollToRow = useEffectEvent((id: string | null) => {
    const index = rows.findIndex((row) => row.id === id)
    if (index !== -1) void list.current?.scrollToIndex({ index, animated: !isReduced })
  })
  // The selected row may move out of view when the preview above it closes, so scroll to it.
  useEffect(() => {
    if (shownId.current !== selectedId) scrollToRow(selectedId)
    shownId.current = selectedId
  }, [selectedId])
  const shouldBeAtTop = anchorId === null
  useEffect(() => {
    if (shouldBeAtTop) list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [shouldBeAtTop])
  const anchorIndex = rows.findIndex(({ id }) => id === anchorId)
  // If the first row is at the top edge, open at the very top instead, so that the list's head is visible too.
  const isScrolled = anchorIndex > 0 || (anchorIndex === 0 && anchorOffset > 0)
  return (
    <FlashList
      ref={list}
      data={rows}
      keyExtractor={({ id }) => id}
      initialScrollIndex={isScrolled ? anchorIndex : undefined}
      initialScrollIndexParams={{ viewOffset: anchorOffset }}
      onMomentumScrollEnd={reportScroll}
      onScrollEndDrag={reportScroll}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{ paddingBottom: bottom }}
      CellRendererComponent={ListCell}
      renderItem={({ item }) => (
        <View>
          {props.renderRow(item, {
            isSelected: item.id === selectedId,
            width: columns.rowWidth,
            onSelect: onTap,
            style: styles.row,
          })}
          {item.id === selectedId && props.renderPanel(item, styles.panel)}
        </View>
      )}
      ListHeaderComponent={props.head}
      ListFooterComponent={props.footer}
    />
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 64, paddingVertical: space.s2, paddingRight: layout.gutter },
  panel: { marginTop: space.s2, marginBottom: space.s4, marginHorizontal: layout.gutter },
})
