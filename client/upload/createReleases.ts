/** Tells an upload that what it left waiting may go. */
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

    /** Whether there was one since the count was `seen`, or comes in time. */
    async hasNewer(seen: number, timeoutMs: number): Promise<boolean> {
      if (count === seen && !signal?.aborted) {
        await new Promise<void>((resolve) => {
          const timer = setTimeout(resolve, timeoutMs)
          wake = () => {
            clearTimeout(timer)
            resolve()
          }
        })
      }
      return count !== seen
    },
  }
}
