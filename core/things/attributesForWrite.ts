import { recordOf } from '../values/recordOf'

/** The kind is a column of its own; attributes only carry it while they are read. */
export function attributesForWrite(attributes: unknown): Record<string, unknown> {
  const { kind: _, ...rest } = recordOf(attributes)
  return rest
}

export function bookProgressAttributes(attributes: unknown, page: number): Record<string, unknown> {
  const written = attributesForWrite(attributes)
  const progress = { ...recordOf(written.progress), page: Math.max(Math.trunc(page), 0) }
  return { ...written, progress }
}
