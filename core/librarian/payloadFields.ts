/** What an act says about itself. Each kind has fields of its own. */
export type ActPayload = Readonly<Record<string, unknown>> | null | undefined

/** The first of the fields that holds words. */
export function textField(payload: ActPayload, ...fields: string[]): string | null {
  for (const field of fields) {
    const value = payload?.[field]
    if (typeof value === 'string' && value.trim()) return value.trim()
  }
  return null
}

/** The texts of a field that lists any, each once. */
export function listField(payload: ActPayload, field: string): string[] {
  const value = payload?.[field]
  const texts = Array.isArray(value) ? value.filter((one) => typeof one === 'string') : []
  return [...new Set(texts.map((one) => one.trim()).filter(Boolean))]
}
