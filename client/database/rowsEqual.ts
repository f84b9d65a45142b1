import type { SqlValue } from '@fendles/core/schema/storedValues'
import type { SqlRow } from './port'

export function rowsEqual(a: SqlRow[], b: SqlRow[]): boolean {
  if (a === b) return true
  return a.length === b.length && a.every((row, index) => rowEqual(row, b[index]))
}

function rowEqual(a: SqlRow, b: SqlRow | undefined): boolean {
  if (a === b) return true
  if (!b) return false
  const names = Object.keys(a)
  return (
    names.length === Object.keys(b).length && names.every((name) => valueEqual(a[name], b[name]))
  )
}

function valueEqual(a: SqlValue | undefined, b: SqlValue | undefined): boolean {
  if (a === b) return true
  if (!(a instanceof Uint8Array) || !(b instanceof Uint8Array)) return false
  return a.length === b.length && a.every((byte, index) => byte === b[index])
}
