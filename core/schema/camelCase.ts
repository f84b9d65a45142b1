export type CamelCase<Name> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name

const known = new Map<string, string>()

/** The name that operations have for a column. Each row that is written asks for those of its table. */
export function camelCase(column: string): string {
  const name =
    known.get(column) ?? column.replace(/_([a-z0-9])/g, (_, letter: string) => letter.toUpperCase())
  known.set(column, name)
  return name
}
