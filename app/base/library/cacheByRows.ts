/**
 * Caches a value computed from the result of a live read, such as an index of two thousand fendles that every row of a
 * list needs.
 */
export function cacheByRows<Row, Made extends object>(make: (rows: Row[]) => Made) {
  const cache = new WeakMap<Row[], Made>()
  return (rows: Row[]): Made => {
    const value = cache.get(rows) ?? make(rows)
    cache.set(rows, value)
    return value
  }
}
