import type { followRead } from './followRead'

type Follow = Pick<ReturnType<typeof followRead>, 'isRead' | 'subscribe'>

/** Runs a read before its screen is opened. The result stays cached, so the screen's first frame already shows it. */
export function readOnceAhead(read: Follow, then?: () => void): () => void {
  const stop = read.subscribe(() => {
    if (!read.isRead()) return
    stop()
    then?.()
  })
  return stop
}
