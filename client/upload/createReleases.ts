/**
 * Lets an upload wait for operations that can't be sent yet, such as the deletion of a note while
 * its text is being sent. `announce` is called when some of them may be sent.
 */
export function createReleases(signal?: AbortSignal) {
  let count = 0
  let wake = () => {}
  signal?.addEventListener('abort', () => wake())

  return {
    count: () => count,

    announce(): void {
      count++
      wake()
    },

    /**
     * Waits until `announce` has been called at least once since `count()` returned `earlierCount`.
     * Returns false if that doesn't happen before the timeout.
     */
    async waitForNewer(earlierCount: number, timeoutMs: number): Promise<boolean> {
      if (count === earlierCount && !signal?.aborted) {
        await new Promise<void>((resolve) => {
          const timer = setTimeout(resolve, timeoutMs)
          wake = () => {
            clearTimeout(timer)
            resolve()
          }
        })
      }
      return count !== earlierCount
    },
  }
}
