/**
 * Measures how long a screen waited for its content. Returns the time once, when the content is there. If it was
 * there from the start, nothing is reported.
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
