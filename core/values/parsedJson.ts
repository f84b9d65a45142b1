/** Reads a stored value that may be JSON text. Null for text that is blank or no JSON. */
export function parsedJson(value: unknown): unknown {
  if (typeof value !== 'string') return value ?? null
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}
