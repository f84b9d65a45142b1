import { ListCell } from '@fendles/app/base/frame/chrome/ListCell'
import { useFocusRoom } from '@fendles/app/base/frame/chrome/useFocusRoom'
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
  const { bottom } = useFrameInsets()
  const list = useRef<FlashListRef<Row>>(null)
  const isReduced = useReducedMotion()
  useRowOrder(list, rows)
  useFocusRoom(list)

  const reportScroll = () => {
    const scrolled = list.current?.getAbsoluteLastScrollOffset()
    const first = list.current?.getFirstVisibleIndex()
    if (!isInteractive || scrolled === undefined || first === undefined) return
    const top = list.current?.getLayout(first)?.y ?? scrolled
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
  const shouldBeAtTop = scrollAnchor.anchorId === null
  useEffect(() => {
    if (shouldBeAtTop) list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [shouldBeAtTop])
  const anchorIndex = rows.findIndex(({ id }) => id === scrollAnchor.anchorId)
  return (
    <FlashList
      ref={list}
      data={rows}
      keyExtractor={({ id }) => id}
      initialScrollIndex={anchorIndex === -1 ? undefined : anchorIndex}
      initialScrollIndexParams={{ viewOffset: scrollAnchor.anchorOffset }}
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
      ListFooterComponent={props.footer}
    />
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 64, paddingVertical: space.s2, paddingRight: layout.gutter },
  panel: { marginTop: space.s2, marginBottom: space.s4, marginHorizontal: layout.gutter },
})
