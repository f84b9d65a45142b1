import { DOUBLE_TAP_MS } from '../layers/strayTap'

/**
 * What takes a while is done once, however often one presses meanwhile. The press gives the promise
 * of its end; without one, as when stepping through pages, each press counts.
 */
export function createPressOnce() {
  let isAtWork = false
  return (press: () => unknown): void => {
    if (isAtWork) return
    const work = press()
    if (!(work instanceof Promise)) return
    isAtWork = true
    // Some work is done before the second of two quick taps.
    const doubleTap = new Promise((end) => setTimeout(end, DOUBLE_TAP_MS))
    void Promise.all([work, doubleTap]).finally(() => {
      isAtWork = false
    })
  }
}
