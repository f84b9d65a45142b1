import { useScrollEnd } from '@fendles/app/base/frame/chrome/useScrollEnd'
import { haptic } from '@fendles/design/motion/haptics'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import type { FlashListRef } from '@shopify/flash-list'
import { startTransition, useEffect, useEffectEvent, useRef } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import type { NameListProps } from './NameListProps'
import { rowInFront } from './rowPitch'
import { useScrollHand } from './useScrollHand'

/** Rows that fly past aren't selected, as each would draw another preview. */
const PAUSE_MS = 60
/** In rows. Another order can take a row thousands of places away, and each would be drawn. */
const MAX_GLIDE_ROWS = 12

type Selecting = 'rows' | 'selectedId' | 'isInteractive' | 'onTap' | 'onFocusSelect'

type Options<Row extends { id: string }> = Pick<NameListProps<Row>, Selecting> & { pitch: number }

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>

/**
 * The selected row and the one in front of the list are the same: scrolling selects, and whatever
 * else selects a row brings it to the front.
 */
export function useRowInFront<Row extends { id: string }>(options: Options<Row>) {
  const { rows, pitch, selectedId, isInteractive, ...props } = options
  const list = useRef<FlashListRef<Row>>(null)
  const offset = useRef(0)
  const isByHand = useRef(false)
  const alignedRows = useRef<readonly Row[]>(null)
  const passing = useRef(selectedId)
  const restedOn = useRef(selectedId)
  const tapped = useRef<string>(null)
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  const isReduced = useReducedMotion()
  const selectedRowOffset = rows.findIndex(({ id }) => id === selectedId) * pitch

  const select = (id: Row['id']) => {
    if (id === selectedId || !isInteractive) return
    // Drawing another preview mustn't hold up the list.
    startTransition(() => props.onFocusSelect(id))
  }
  const moveTo = (rowOffset: number, { glides }: { glides: boolean }) => {
    const way = Math.abs(offset.current - rowOffset)
    if (rowOffset < 0 || way < 1) return
    isByHand.current = false
    const isNear = way <= MAX_GLIDE_ROWS * pitch
    list.current?.scrollToOffset({ offset: rowOffset, animated: glides && isNear && !isReduced })
  }
  const rowAt = (rowOffset: number) => rows[rowInFront(rowOffset, { pitch, count: rows.length })]

  const bringToFront = useEffectEvent((id: string | null, rowOffset: number) => {
    // The finger that has selected it is still on its way.
    if (isByHand.current && passing.current === id) return
    passing.current = id
    // What was just made or found is in front at once: a list that glides by itself takes the next
    // button from under the finger.
    moveTo(rowOffset, { glides: tapped.current === id })
    tapped.current = null
  })
  useEffect(() => bringToFront(selectedId, selectedRowOffset), [selectedId, selectedRowOffset])
  useEffect(() => () => clearTimeout(pause.current), [])

  const onHand = () => {
    isByHand.current = true
  }
  const onScroll = ({ nativeEvent }: ScrollEvent) => {
    offset.current = nativeEvent.contentOffset.y
    const row = rowAt(offset.current)
    if (!isByHand.current || !row || row.id === passing.current) return
    passing.current = row.id
    clearTimeout(pause.current)
    pause.current = setTimeout(() => select(row.id), PAUSE_MS)
  }
  const onRest = () => {
    clearTimeout(pause.current)
    const row = rowAt(offset.current)
    const isAligned = alignedRows.current === rows
    alignedRows.current = rows
    if (!isByHand.current || !row) {
      // Rows that came or went have moved the list. Otherwise it was a screen reader, which needs no
      // row in front and must find its own where it is.
      if (!isAligned) moveTo(selectedRowOffset, { glides: false })
      return
    }
    isByHand.current = false
    // Once for each scrolling, however many rows have passed.
    if (row.id !== restedOn.current) haptic('fendleSelect')
    passing.current = row.id
    restedOn.current = row.id
    select(row.id)
    // Browsers don't stop at rows by themselves.
    moveTo(rows.indexOf(row) * pitch, { glides: true })
  }
  useScrollEnd(onRest)
  useScrollHand(onHand)
  const onTap = (id: Row['id']) => {
    tapped.current = id
    props.onTap(id)
  }
  return {
    list,
    onTap,
    /** Whatever lies below the rows can have taken the list there. */
    returnToSelected: () => moveTo(selectedRowOffset, { glides: false }),
    handlers: {
      onScroll,
      // A list that is still too short for the place of its last row stops before it.
      onContentSizeChange: () => {
        if (!isByHand.current) moveTo(selectedRowOffset, { glides: false })
      },
      onScrollBeginDrag: onHand,
      onScrollEndDrag: ({ nativeEvent }: ScrollEvent) => {
        if (staysPut(nativeEvent, pitch)) onRest()
      },
      onMomentumScrollEnd: onRest,
    },
  }
}

/** Whether the list is at a row already and won't glide on. */
function staysPut({ contentOffset, ...event }: NativeScrollEvent, pitch: number): boolean {
  const { y } = contentOffset
  const goal = event.targetContentOffset?.y ?? y
  const isAtRow = Math.abs(y - Math.round(y / pitch) * pitch) < 0.5
  return isAtRow && Math.abs(goal - y) < 0.5 && Math.abs(event.velocity?.y ?? 0) < 0.05
}
