/** Parses JSON text. Null if it is blank or invalid. A value that isn't text is returned unchanged. */
export function parsedJson(value: unknown): unknown {
  if (typeof value !== 'string') return value ?? null
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}
