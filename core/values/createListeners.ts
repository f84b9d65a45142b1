/** Those who want to hear of something. `subscribe` fits React's `useSyncExternalStore`. */
export function createListeners<News extends unknown[] = []>() {
  const entries = new Set<{ hear(...news: News): void }>()

  return {
    /** Gives the way to stop listening. */
    subscribe(listener: (...news: News) => void): () => void {
      // Two may bring the same function, and one of them leaves first.
      const entry = { hear: listener }
      entries.add(entry)
      return () => entries.delete(entry)
    },

    isEmpty: () => entries.size === 0,

    /** Everybody hears it, even where one of them fails. The first failure is thrown afterwards. */
    tell(...news: News): void {
      const failures: unknown[] = []
      // A copy: whoever joins meanwhile finds things as they are now.
      const present = [...entries]
      for (const entry of present) {
        try {
          if (entries.has(entry)) entry.hear(...news)
        } catch (failure) {
          failures.push(failure)
        }
      }
      if (failures.length > 0) throw failures[0]
    },
  }
}
