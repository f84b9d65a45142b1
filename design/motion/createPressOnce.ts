import { DOUBLE_TAP_MS } from '../layers/strayTap'

/**
 * Ignores further presses while an action is running. This only applies to actions that return a promise. For
 * others, such as moving through pages, every press counts.
 */
export function createPressOnce() {
  let isAtWork = false
  return (press: () => unknown): void => {
    if (isAtWork) return
    const work = press()
    if (!(work instanceof Promise)) return
    isAtWork = true
    // Also wait for the double-tap time, because a fast action can finish before the second tap.
    const doubleTap = new Promise((end) => setTimeout(end, DOUBLE_TAP_MS))
    void Promise.all([work, doubleTap]).finally(() => {
      isAtWork = false
    })
  }
}
