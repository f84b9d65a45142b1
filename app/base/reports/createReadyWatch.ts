/**
 * Measures how long a screen waited for its content. `check` returns the time once, when the content is there. It
 * always returns null if the content was there from the start.
 */
export function createReadyWatch(shownAt: number) {
  let isWaiting: boolean | null = null

  return function check(isReady: boolean, at: number): number | null {
    isWaiting ??= !isReady
    if (!isWaiting || !isReady) return null
    isWaiting = false
    return Math.max(0, at - shownAt)
  }
}
