import type { followRead } from './followRead'

type Follow = Pick<ReturnType<typeof followRead>, 'isRead' | 'subscribe'>

/**
 * Reads something before its screen is opened. The latest result of each read stays cached, so the screen appears
 * complete.
 */
export function readOnceAhead(read: Follow, then?: () => void): () => void {
  const stop = read.subscribe(() => {
    if (!read.isRead()) return
    stop()
    then?.()
  })
  return stop
}
