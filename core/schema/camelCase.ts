export type CamelCase<Name> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name

const cachedNames = new Map<string, string>()

/** Returns the name that operations use for a column: "dueAt" for "due_at". */
export function camelCase(column: string): string {
  const name =
    cachedNames.get(column) ??
    column.replace(/_([a-z0-9])/g, (_, letter: string) => letter.toUpperCase())
  cachedNames.set(column, name)
  return name
}
