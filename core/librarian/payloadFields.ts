/** What the Librarian changes in one act. The fields depend on the act's type. */
export type ActPayload = Readonly<Record<string, unknown>> | null | undefined

export function textField(payload: ActPayload, ...fields: string[]): string | null {
  for (const field of fields) {
    const value = payload?.[field]
    if (typeof value === 'string' && value.trim()) return value.trim()
  }
  return null
}

export function listField(payload: ActPayload, field: string): string[] {
  const value = payload?.[field]
  const texts = Array.isArray(value) ? value.filter((one) => typeof one === 'string') : []
  return [...new Set(texts.map((one) => one.trim()).filter(Boolean))]
}
