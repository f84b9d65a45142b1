import { isRecord } from '../values/recordOf'

/** The paths of all fields that a schema dropped while parsing. */
export function unknownFields(given: unknown, read: unknown): string[] {
  if (Array.isArray(given) && Array.isArray(read)) return leftOutUnder(given.entries(), read)
  if (isRecord(given) && isRecord(read)) return leftOutUnder(Object.entries(given), read)
  return []
}

function leftOutUnder(
  entries: Iterable<[name: string | number, value: unknown]>,
  read: Record<string | number, unknown> | unknown[],
): string[] {
  return [...entries].flatMap(([name, value]) => {
    if (value === undefined) return []
    if (!Object.hasOwn(read, name)) return [String(name)]
    return unknownFields(value, Reflect.get(read, name)).map((field) => `${name}.${field}`)
  })
}
