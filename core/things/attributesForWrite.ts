import { recordOf } from '../values/recordOf'

/** Removes `kind`, which has a column of its own. `parseThingAttributes` adds it when reading. */
export function attributesForWrite(attributes: unknown): Record<string, unknown> {
  const { kind: _, ...rest } = recordOf(attributes)
  return rest
}

export function bookProgressAttributes(attributes: unknown, page: number): Record<string, unknown> {
  const written = attributesForWrite(attributes)
  const progress = { ...recordOf(written.progress), page: Math.max(Math.trunc(page), 0) }
  return { ...written, progress }
}
