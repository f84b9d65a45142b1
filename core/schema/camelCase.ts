export type CamelCase<Name> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name

const known = new Map<string, string>()

/** The name of a column in operations. Cached, because it is needed for every row written. */
export function camelCase(column: string): string {
  const name =
    known.get(column) ?? column.replace(/_([a-z0-9])/g, (_, letter: string) => letter.toUpperCase())
  known.set(column, name)
  return name
}
