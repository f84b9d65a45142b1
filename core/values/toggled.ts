/** The set without `value`, or with it if it was missing. (Phones may lack `symmetricDifference`.) */
export function toggled<Value>(set: ReadonlySet<Value>, value: Value): Set<Value> {
  const next = new Set(set)
  if (!next.delete(value)) next.add(value)
  return next
}
