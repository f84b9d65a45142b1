import type { SqlRow } from './port'

export type ResultCache = ReturnType<typeof createResultCache>

/** Keeps the rows of recent queries, so that screens can show them as soon as they open. */
export function createResultCache(capacity = 500) {
  // A map keeps insertion order, so the first entry is the least recently used.
  const results = new Map<string, SqlRow[]>()

  function set(key: string, rows: SqlRow[]): void {
    results.delete(key)
    results.set(key, rows)
    const [oldest] = results.keys()
    if (results.size > capacity && oldest !== undefined) results.delete(oldest)
  }

  return {
    get(key: string): SqlRow[] | undefined {
      const rows = results.get(key)
      if (rows) set(key, rows)
      return rows
    },
    set,
    clear: () => results.clear(),
  }
}
