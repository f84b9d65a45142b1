/** Parses a stored value that may be JSON text. Null if it is blank or not valid JSON. */
export function parsedJson(value: unknown): unknown {
  if (typeof value !== 'string') return value ?? null
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}
