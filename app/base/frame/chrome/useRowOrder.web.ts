import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect } from 'react'

/** How long the list needs to render new rows after it has stopped scrolling. */
const RENDER_MS = 200

/**
 * Sorts the rows in the DOM, because the Tab key and screen readers follow the order of the elements. The list
 * reuses elements of rows that were scrolled away, which puts them in the wrong order.
 */
export function useRowOrder<Row>(
  list: RefObject<FlashListRef<Row> | null>,
  rows: readonly Row[] | null | undefined,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run again when `rows` change.
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const order = () => orderRows(rowsOf(list.current?.getScrollableNode()))
    const onKey = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') order()
    }
    const onRest = () => {
      clearTimeout(timer)
      timer = setTimeout(order, RENDER_MS)
    }
    onRest()
    document.addEventListener('keydown', onKey, { capture: true })
    document.addEventListener('scrollend', onRest, { capture: true })
    return () => {
      clearTimeout(timer)
      document.removeEventListener('keydown', onKey, { capture: true })
      document.removeEventListener('scrollend', onRest, { capture: true })
    }
  }, [list, rows])
}

/** Besides the rows, the list has a header and a footer. Only rows are positioned absolutely. */
function rowsOf(scroller: HTMLElement | undefined): HTMLElement[] {
  for (const part of scroller?.firstElementChild?.children ?? []) {
    const rows = [...part.children] as HTMLElement[]
    if (rows[0]?.style.position === 'absolute') return rows
  }
  return []
}

function orderRows(rows: readonly HTMLElement[]): void {
  const sorted = rows.toSorted((a, b) => topOf(a) - topOf(b))
  if (sorted.every((row, index) => row === rows[index])) return
  // Moving a focused element would take away its focus, so the other rows are moved around it.
  const focused = Math.max(
    0,
    sorted.findIndex((row) => row.contains(document.activeElement)),
  )
  sorted[focused]?.before(...sorted.slice(0, focused))
  sorted[focused]?.after(...sorted.slice(focused + 1))
}

const topOf = (row: HTMLElement) => Number.parseFloat(row.style.top)
