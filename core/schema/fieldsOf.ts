import { parsedJson } from '../values/parsedJson'
import { camelCase } from './camelCase'
import type { Table } from './defineTable'

/** Converts a stored row to the names and values that payloads use. The reverse of `columnsOf`. */
export function fieldsOf(
  { columns }: Table,
  row: Readonly<Record<string, unknown>>,
): Record<string, unknown> {
  const fields = Object.entries(columns).map(([column, { spec }]) => {
    const value = row[column]
    if (spec.kind === 'json') return [camelCase(column), parsedJson(value)]
    return [camelCase(column), spec.kind === 'boolean' ? Number(value) === 1 : value]
  })
  return Object.fromEntries(fields)
}
