/**
 * Reads a store outside React while drawing. The compiler keeps the result of a call for as long
 * as its arguments stay the same, so a `key` that changes with the store makes it read again.
 */
export function readAgainOn<Value>(_key: unknown, read: () => Value): Value {
  return read()
}
