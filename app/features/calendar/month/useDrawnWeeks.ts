import { startTransition, useEffect, useEffectEvent, useRef, useState } from 'react'
import { covers, overlap, type Rows, union, widened } from './monthList'
import { useReadyLooks } from './useReadyLooks'

/** So many weeks beyond those in view are drawn, at least. */
const SPARE = 2

/**
 * Which weeks of the list are drawn. `nearOf` tells of those in view which others could come there if
 * somebody zoomed.
 */
export function useDrawnWeeks(first: Rows, nearOf: (visible: Rows) => Rows) {
  const visible = useRef(first)
  const [drawn, setDrawn] = useState(first)
  const { ready, moved, needed } = useReadyLooks()
  const begin = useEffectEvent(() => {
    // The weeks around those in view can wait until these show.
    startTransition(() => setDrawn((now) => widened(now, 2 * SPARE)))
    moved(nearOf(visible.current))
  })
  useEffect(() => begin(), [])
  return {
    rows: ready && overlap(drawn, ready) ? union(drawn, ready) : drawn,
    /** Those that have the looks of all steps. */
    ready,
    follow(rows: Rows) {
      visible.current = rows
      moved(nearOf(rows))
      setDrawn((now) => (covers(now, widened(rows, SPARE)) ? now : widened(rows, 2 * SPARE)))
    },
    /** Before the list jumps there. */
    drawAt(rows: Rows) {
      setDrawn(widened(rows, SPARE))
    },
    /** Somebody zooms. */
    drawNear() {
      const near = nearOf(visible.current)
      setDrawn(widened(near, SPARE))
      needed(near)
    },
  }
}
