/** Computes a value only once for each result of a live read, even if every row of a long list needs it. */
export function cacheByRows<Row, Made extends object>(make: (rows: Row[]) => Made) {
  const cache = new WeakMap<Row[], Made>()
  return (rows: Row[]): Made => {
    const value = cache.get(rows) ?? make(rows)
    cache.set(rows, value)
    return value
  }
}
