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
     * Waits for the next release, unless there already was one after `count()` returned `earlierCount`. Returns false
     * if there was none before the timeout.
     */
    async hasNewer(earlierCount: number, timeoutMs: number): Promise<boolean> {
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
