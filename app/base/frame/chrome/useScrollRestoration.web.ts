import type { FlashListRef } from '@shopify/flash-list'
import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import type { ScrollState } from './frameHide'

/** The first visible row of a list, and how far it is scrolled out of view. */
type RowPosition = {
  /** Null if the list is at the top. It then returns to the top, so that new rows are visible. */
  key: string | null
  index: number
  past: number
}

/** Input that may scroll or open a page. It ends scroll restoration and saves the position. */
const INPUT = ['pointerdown', 'wheel', 'keydown', 'click'] as const

/**
 * Restores a list's scroll position when its page returns, because browsers forget it for hidden elements. Remembers
 * the row rather than the offset: the list measures its rows again, so the offset changes.
 */
export function useScrollRestoration<Row>(
  list: RefObject<FlashListRef<Row> | null> | undefined,
  onRestored: (scroll: ScrollState) => void,
): void {
  const isFocused = useIsFocused()
  const lastPosition = useRef<RowPosition | null>(null)
  const tellRestored = useEffectEvent(onRestored)
  useEffect(() => {
    if (!isFocused || !list) return
    const stop = scrollBack(list.current, lastPosition.current, (scroll) => tellRestored(scroll))
    const onInput = () => {
      stop?.()
      lastPosition.current = positionIn(list.current) ?? lastPosition.current
    }
    const options = { capture: true, passive: true }
    for (const name of INPUT) window.addEventListener(name, onInput, options)
    return () => {
      stop?.()
      for (const name of INPUT) window.removeEventListener(name, onInput, options)
    }
  }, [isFocused, list])
}

function positionIn<Row>(list: FlashListRef<Row> | null): RowPosition | null {
  const scroller: HTMLElement | undefined = list?.getScrollableNode()
  if (!list || !scroller?.clientHeight) return null
  const index = Math.max(0, list.getFirstVisibleIndex())
  const row = list.getLayout(index)
  if (!row) return null
  const past = scroller.scrollTop - list.getFirstItemOffset() - row.y
  return { key: past > 0 ? keyOf(list, index) : null, index, past }
}

/** Scrolls again whenever the rows change their heights, because these are only known once the rows are rendered. */
function scrollBack<Row>(
  list: FlashListRef<Row> | null,
  position: RowPosition | null,
  onRestored: (scroll: ScrollState) => void,
): (() => void) | undefined {
  const scroller: HTMLElement | undefined = list?.getScrollableNode()
  const rows = scroller?.firstElementChild
  if (!list || !position || !rows) return
  const measured = new ResizeObserver(() => {
    const row = list.getLayout(indexOf(list, position))
    if (!row) return
    scroller.scrollTop = list.getFirstItemOffset() + row.y + position.past
    const { scrollTop: y, scrollHeight: contentHeight, clientHeight: viewportHeight } = scroller
    onRestored({ y, contentHeight, viewportHeight })
  })
  measured.observe(rows)
  return () => measured.disconnect()
}

/** If the row is gone, uses the row that now has its index. */
function indexOf<Row>(list: FlashListRef<Row>, { key, index }: RowPosition): number {
  const found = list.props.data?.findIndex((_, at) => keyOf(list, at) === key) ?? -1
  return found >= 0 ? found : index
}

function keyOf<Row>({ props: { data, keyExtractor } }: FlashListRef<Row>, index: number): string {
  const row = data?.[index]
  return (row && keyExtractor?.(row, index)) ?? String(index)
}
