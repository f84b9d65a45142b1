import { startTransition, useEffect, useEffectEvent, useRef, useState } from 'react'
import { covers, overlap, type Rows, union, widened } from './monthList'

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

/** How long the visible weeks must stay the same before weeks are drawn in advance. */
const IDLE_DELAY_MS = 400
/** The pause before the next weeks, so that the page stays responsive. */
const NEXT_WEEK_DELAY_MS = 70

/**
 * Chooses which weeks to draw in advance at every zoom step, so that a zoom can fade between the
 * steps. Adds at most two weeks at a time, because drawing all at once would freeze the page.
 */
function usePrerenderedWeeks() {
  const [ready, setReady] = useState<Rows | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const prepare = (near: Rows, before: Rows | null) => {
    const next = expandRows(before, near)
    setReady(next)
    if (next.first === near.first && next.last === near.last) return
    timer.current = setTimeout(prepare, NEXT_WEEK_DELAY_MS, near, next)
  }
  return {
    ready,
    /** Call this when the list has moved. `near` are the weeks that could now come into view. */
    moved(near: Rows) {
      clearTimeout(timer.current)
      timer.current = setTimeout(prepare, IDLE_DELAY_MS, near, ready)
    },
    /** Call this when a zoom begins. It draws the remaining weeks without waiting. */
    needed(near: Rows) {
      clearTimeout(timer.current)
      setReady(near)
    },
  }
}

/** Adds a week on each side. */
function expandRows(ready: Rows | null, near: Rows): Rows {
  const middle = Math.round((near.first + near.last) / 2)
  const holdsMiddle = ready !== null && ready.first <= middle && middle <= ready.last
  const from = holdsMiddle ? ready : { first: middle + 1, last: middle - 1 }
  return {
    first: Math.max(near.first, from.first - 1),
    last: Math.min(near.last, from.last + 1),
  }
}
