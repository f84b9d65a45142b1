/** `subscribe` fits React's `useSyncExternalStore`. */
export function createListeners<News extends unknown[] = []>() {
  const entries = new Set<{ hear(...news: News): void }>()

  return {
    subscribe(listener: (...news: News) => void): () => void {
      // A wrapper object, because the same function may be subscribed twice and removed once.
      const entry = { hear: listener }
      entries.add(entry)
      return () => entries.delete(entry)
    },

    isEmpty: () => entries.size === 0,

    tell(...news: News): void {
      const failures: unknown[] = []
      // A copy: listeners added during the loop aren't called.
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
