import { recordOf } from '../values/recordOf'

/** Removes the kind, which is a column of its own and only part of the attributes when reading. */
export function attributesForWrite(attributes: unknown): Record<string, unknown> {
  const { kind: _, ...rest } = recordOf(attributes)
  return rest
}

export function bookProgressAttributes(attributes: unknown, page: number): Record<string, unknown> {
  const written = attributesForWrite(attributes)
  const progress = { ...recordOf(written.progress), page: Math.max(Math.trunc(page), 0) }
  return { ...written, progress }
}
