import { layout, space } from '@fendles/design/tokens'
import { FlashList, type FlashListRef } from '@shopify/flash-list'
import { useEffect, useEffectEvent, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { useFrameInsets } from '../../../../base/frame/chrome/useFrameInsets'
import { useScrollEnd } from '../../../../base/frame/chrome/useScrollEnd'
import { type Fendle, useFendleCounts, useFendleTree } from '../../../../parts/fendles/fendleReads'
import type { LevelPaneProps } from '../LevelPaneProps'
import { FendlePreviewPanel } from './FendlePreviewPanel'
import { FendleRow } from './FendleRow'
import { LevelFooter } from './LevelFooter'

/** One column, for large text: the selected row has what it holds below itself. */
export function LevelWithPreview(props: LevelPaneProps) {
  const { level, selectedId, columns, scrollAnchor, isInteractive, onScrolled } = props
  const { rows, matchPaths } = level
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const { bottom } = useFrameInsets()
  const list = useRef<FlashListRef<Fendle>>(null)
  const isReduced = useReducedMotion()

  const keepScroll = () => {
    const scrolled = list.current?.getAbsoluteLastScrollOffset()
    const first = list.current?.getFirstVisibleIndex()
    if (!isInteractive || scrolled === undefined || first === undefined) return
    const top = list.current?.getLayout(first)?.y ?? scrolled
    onScrolled({
      anchorId: rows[first]?.id ?? null,
      anchorOffset: Math.max(0, scrolled - top),
    })
  }
  useScrollEnd(keepScroll)

  const shownId = useRef(selectedId)
  const bringToFront = useEffectEvent((id: string | null) => {
    const at = rows.findIndex((row) => row.id === id)
    if (at !== -1) void list.current?.scrollToIndex({ index: at, animated: !isReduced })
  })
  // The preview that closes above would take the one that opens out of sight.
  useEffect(() => {
    if (shownId.current !== selectedId) bringToFront(selectedId)
    shownId.current = selectedId
  }, [selectedId])
  const isAtTop = scrollAnchor.anchorId === null
  useEffect(() => {
    if (isAtTop) list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [isAtTop])
  const anchorAt = rows.findIndex(({ id }) => id === scrollAnchor.anchorId)
  return (
    <FlashList
      ref={list}
      data={rows}
      keyExtractor={({ id }) => id}
      initialScrollIndex={anchorAt === -1 ? undefined : anchorAt}
      initialScrollIndexParams={{ viewOffset: scrollAnchor.anchorOffset }}
      onMomentumScrollEnd={keepScroll}
      onScrollEndDrag={keepScroll}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{ paddingBottom: bottom }}
      renderItem={({ item }) => (
        <View>
          <FendleRow
            fendle={item}
            tree={tree}
            noteCount={counts.get(item.id)}
            matchPath={matchPaths.get(item.id)}
            isSelected={item.id === selectedId}
            width={columns.rowWidth}
            onSelect={props.onSelectFendle}
            onEdit={props.onEditFendle}
            style={styles.row}
          />
          {item.id === selectedId && (
            <FendlePreviewPanel
              {...props}
              fendle={item}
              matchPath={matchPaths.get(item.id)}
              style={styles.panel}
            />
          )}
        </View>
      )}
      ListFooterComponent={<LevelFooter {...props} />}
    />
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 64, paddingVertical: space.s2, paddingRight: layout.gutter },
  panel: { marginTop: space.s2, marginBottom: space.s4, marginHorizontal: layout.gutter },
})
