/** Caches the result of `make` for each `rows` array. Every item of a long list may ask for it. */
export function cacheByRows<Row, Made extends object>(make: (rows: Row[]) => Made) {
  const cache = new WeakMap<Row[], Made>()
  return (rows: Row[]): Made => {
    const value = cache.get(rows) ?? make(rows)
    cache.set(rows, value)
    return value
  }
}
