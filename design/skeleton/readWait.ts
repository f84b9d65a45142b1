/** A loading state is only shown for reads that take longer than this. */
const WAIT_DELAY_MS = 120
/** A loading state is shown for at least this long, so that it doesn't flicker. */
const MIN_SHOWN_MS = 300

/**
 * Decides when to show a loading state. The returned function is for `useEffect`: call it whenever
 * `waiting` changes, and return its result as the cleanup.
 */
export function followReadWait(show: (visible: boolean) => void) {
  let shownAt: number | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  const appear = () => {
    shownAt = Date.now()
    show(true)
  }
  const vanish = () => {
    shownAt = null
    show(false)
  }

  return (waiting: boolean): (() => void) => {
    if (waiting && shownAt === null) timer = setTimeout(appear, WAIT_DELAY_MS)
    if (!waiting && shownAt !== null) {
      const remainingMs = shownAt + MIN_SHOWN_MS - Date.now()
      if (remainingMs <= 0) vanish()
      else timer = setTimeout(vanish, remainingMs)
    }
    return () => clearTimeout(timer)
  }
}
