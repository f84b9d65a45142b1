import { isRecord } from '../values/recordOf'

/** What an act says about itself. Each act has fields of its own, and older ones lack some. */
export type ActPayload = Readonly<Record<string, unknown>> | null | undefined

/** The first of the fields that holds words. */
export function textField(payload: ActPayload, ...fields: string[]): string | null {
  for (const field of fields) {
    const value = payload?.[field]
    if (typeof value === 'string' && value.trim()) return value.trim()
  }
  return null
}

/** The texts of the first field that lists any, each once. */
export function listField(payload: ActPayload, ...fields: string[]): string[] {
  for (const field of fields) {
    const value = payload?.[field]
    const texts = Array.isArray(value) ? value.filter((one) => typeof one === 'string') : []
    const listed = new Set(texts.map((one) => one.trim()).filter(Boolean))
    if (listed.size > 0) return [...listed]
  }
  return []
}

export function countField(payload: ActPayload, ...fields: string[]): number | null {
  const counts = fields.map((field) => payload?.[field])
  const count = counts.find((value) => typeof value === 'number' && Number.isFinite(value))
  return typeof count === 'number' ? Math.max(0, Math.trunc(count)) : null
}

/** How it was before: an act says so in a record of its own. */
export function beforeOf(payload: ActPayload): ActPayload {
  return isRecord(payload?.before) ? payload.before : null
}
