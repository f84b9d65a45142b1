import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect } from 'react'

/** The list renders new rows this long after it has stopped scrolling. */
const DRAWN_MS = 200

/**
 * Sorts the rows in the DOM, because Tab and screen readers follow it. The list reuses elements of rows that were
 * scrolled away, which puts them in the wrong order.
 */
export function useRowOrder<Row>(
  list: RefObject<FlashListRef<Row> | null>,
  rows: readonly Row[] | null | undefined,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: sorted or filtered, the same rows stand elsewhere.
  useEffect(() => {
    let atRest: ReturnType<typeof setTimeout> | undefined
    const order = () => orderRows(rowsOf(list.current?.getScrollableNode()))
    const onKey = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') order()
    }
    const onRest = () => {
      clearTimeout(atRest)
      atRest = setTimeout(order, DRAWN_MS)
    }
    onRest()
    document.addEventListener('keydown', onKey, { capture: true })
    document.addEventListener('scrollend', onRest, { capture: true })
    return () => {
      clearTimeout(atRest)
      document.removeEventListener('keydown', onKey, { capture: true })
      document.removeEventListener('scrollend', onRest, { capture: true })
    }
  }, [list, rows])
}

/** The list's header and footer are siblings of the rows; they contain no positioned elements. */
function rowsOf(scroller: HTMLElement | undefined): HTMLElement[] {
  for (const part of scroller?.firstElementChild?.children ?? []) {
    const rows = [...part.children] as HTMLElement[]
    if (rows[0]?.style.position === 'absolute') return rows
  }
  return []
}

function orderRows(rows: readonly HTMLElement[]): void {
  const seen = rows.toSorted((a, b) => topOf(a) - topOf(b))
  if (seen.every((row, index) => row === rows[index])) return
  // Moving a focused element would take away its focus, so the other rows are moved around it.
  const at = Math.max(
    0,
    seen.findIndex((row) => row.contains(document.activeElement)),
  )
  seen[at]?.before(...seen.slice(0, at))
  seen[at]?.after(...seen.slice(at + 1))
}

const topOf = (row: HTMLElement) => Number.parseFloat(row.style.top)
