import { useEffect, useRef, useState } from 'react'
import type { Rows } from './monthList'

/** Nothing has moved for so long before the first week is made ready, and then between two weeks. */
const REST_MS = 400
const NEXT_MS = 70

/**
 * The weeks that have the looks of all steps, so that the zoom can fade from one to the next. They get
 * them one after the other from the middle on, while nothing moves: at once they would stop the page.
 */
export function useReadyLooks() {
  const [ready, setReady] = useState<Rows | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const prepare = (near: Rows, before: Rows | null) => {
    const next = widerBy(1, before, near)
    setReady(next)
    if (next.first === near.first && next.last === near.last) return
    timer.current = setTimeout(prepare, NEXT_MS, near, next)
  }
  return {
    ready,
    /** The content has moved: `near` are the weeks that could come into view now. */
    moved(near: Rows) {
      clearTimeout(timer.current)
      timer.current = setTimeout(prepare, REST_MS, near, ready)
    },
    /** Somebody zooms. */
    needed(near: Rows) {
      clearTimeout(timer.current)
      setReady(near)
    },
  }
}

function widerBy(rows: number, ready: Rows | null, near: Rows): Rows {
  const middle = Math.round((near.first + near.last) / 2)
  const holdsMiddle = ready !== null && ready.first <= middle && middle <= ready.last
  const from = holdsMiddle ? ready : { first: middle + rows, last: middle - rows }
  return {
    first: Math.max(near.first, from.first - rows),
    last: Math.min(near.last, from.last + rows),
  }
}
