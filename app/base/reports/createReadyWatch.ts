/**
 * Measures how long a screen had to wait for what it shows. Gives the time once, when it is there;
 * a screen that had everything from the start waited for nothing.
 */
export function createReadyWatch(shownAt: number) {
  let isWaiting: boolean | null = null

  return function look(isReady: boolean, at: number): number | null {
    isWaiting ??= !isReady
    if (!isWaiting || !isReady) return null
    isWaiting = false
    return Math.max(0, at - shownAt)
  }
}
