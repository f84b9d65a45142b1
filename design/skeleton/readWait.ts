/** A read that lands within this time never shows its loading state. */
const WAIT_DELAY_MS = 120
/** A loading state that has shown stays at least this long, so that it never flickers. */
const WAIT_FLOOR_MS = 300

/**
 * Decides when a loading state shows. Tell the returned function whenever a read begins or lands;
 * it gives back the way to stop waiting for what comes next.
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
      const heldFor = shownAt + WAIT_FLOOR_MS - Date.now()
      if (heldFor <= 0) vanish()
      else timer = setTimeout(vanish, heldFor)
    }
    return () => clearTimeout(timer)
  }
}
