/**
 * Caches a value computed from the rows of a live read. All rows of a list can then share, for example, an index of
 * two thousand fendles.
 */
export function cacheByRows<Row, Made extends object>(make: (rows: Row[]) => Made) {
  const made = new WeakMap<Row[], Made>()
  return (rows: Row[]): Made => {
    const shared = made.get(rows) ?? make(rows)
    made.set(rows, shared)
    return shared
  }
}
