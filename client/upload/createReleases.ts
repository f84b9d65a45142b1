/** Lets an upload wait until held operations can be sent. */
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
     * Waits until `announce` is called, unless that has already happened since `count()` returned `earlierCount`.
     * Returns false if it isn't called before the timeout.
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
