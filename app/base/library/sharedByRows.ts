/**
 * Live reads give everybody the same rows until they change. So all rows of a list share what one of
 * them has made of two thousand fendles.
 */
export function sharedByRows<Row, Made extends object>(make: (rows: Row[]) => Made) {
  const made = new WeakMap<Row[], Made>()
  return (rows: Row[]): Made => {
    const shared = made.get(rows) ?? make(rows)
    made.set(rows, shared)
    return shared
  }
}
