/** Caches the result of `make` for each `rows` array, so that all items of a list can share it. */
export function cacheByRows<Row, Made extends object>(make: (rows: Row[]) => Made) {
  const cache = new WeakMap<Row[], Made>()
  return (rows: Row[]): Made => {
    const value = cache.get(rows) ?? make(rows)
    cache.set(rows, value)
    return value
  }
}
