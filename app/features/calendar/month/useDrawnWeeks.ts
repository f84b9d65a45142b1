import { startTransition, useEffect, useEffectEvent, useRef, useState } from 'react'
import { covers, overlap, type Rows, union, widened } from './monthList'
import { usePrerenderedWeeks } from './usePrerenderedWeeks'

/** The minimum number of weeks drawn above and below the visible ones. */
const EXTRA_WEEKS = 2

/**
 * Decides which weeks of the month list are drawn: the visible ones and some above and below them.
 * `nearOf` returns the weeks that could come into view by zooming out.
 */
export function useDrawnWeeks(first: Rows, nearOf: (visible: Rows) => Rows) {
  const visible = useRef(first)
  const [drawn, setDrawn] = useState(first)
  const { ready, moved, needed } = usePrerenderedWeeks()
  const begin = useEffectEvent(() => {
    // The visible weeks have been drawn. Now draw those around them.
    startTransition(() => setDrawn((current) => widened(current, 2 * EXTRA_WEEKS)))
    moved(nearOf(visible.current))
  })
  useEffect(() => begin(), [])
  return {
    rows: ready && overlap(drawn, ready) ? union(drawn, ready) : drawn,
    /** The weeks that are already drawn at all zoom steps, so that a zoom can fade between them. */
    ready,
    follow(rows: Rows) {
      visible.current = rows
      moved(nearOf(rows))
      setDrawn((current) =>
        covers(current, widened(rows, EXTRA_WEEKS)) ? current : widened(rows, 2 * EXTRA_WEEKS),
      )
    },
    /** Call this before the list jumps to these weeks. */
    drawAt(rows: Rows) {
      setDrawn(widened(rows, EXTRA_WEEKS))
    },
    /** Call this when a zoom begins. */
    drawNear() {
      const near = nearOf(visible.current)
      setDrawn(widened(near, EXTRA_WEEKS))
      needed(near)
    },
  }
}
