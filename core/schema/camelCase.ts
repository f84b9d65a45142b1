export type CamelCase<Name> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name

const cachedNames = new Map<string, string>()

/** The name of a column in operations. Cached, because it is needed for every row written. */
export function camelCase(column: string): string {
  const name =
    cachedNames.get(column) ??
    column.replace(/_([a-z0-9])/g, (_, letter: string) => letter.toUpperCase())
  cachedNames.set(column, name)
  return name
}
