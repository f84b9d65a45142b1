import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect } from 'react'

/** The list draws the rows of its new place a moment after it has come to rest. */
const DRAWN_MS = 200

/**
 * Tab and screen readers go through a list as the document has it. There, rows that were scrolled away
 * stand for others far below, so they are put in order before anybody goes on from one to the next.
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

/** Beside them in the list stand its head and foot, which hold nothing that has a place of its own. */
function rowsOf(scroller: HTMLElement | undefined): HTMLElement[] {
  for (const part of scroller?.firstElementChild?.children ?? []) {
    const rows = [...part.children] as HTMLElement[]
    if (rows[0]?.style.position === 'absolute') return rows
  }
  return []
}

function orderRows(rows: readonly HTMLElement[]): void {
  const seen = rows.toSorted((a, b) => topOf(a) - topOf(b))
  if (seen.every((row, at) => row === rows[at])) return
  // The row with the focus would lose it if it moved, so the others go around it.
  const at = Math.max(
    0,
    seen.findIndex((row) => row.contains(document.activeElement)),
  )
  seen[at]?.before(...seen.slice(0, at))
  seen[at]?.after(...seen.slice(at + 1))
}

const topOf = (row: HTMLElement) => Number.parseFloat(row.style.top)
