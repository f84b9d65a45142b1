import { type AttributeMeta, isUserOwnedPath } from './attributeMeta'

type Enrichment = {
  attributes: Record<string, unknown>
  attributeMeta?: AttributeMeta | null
  values: Record<string, unknown>
  source: string
  at: Date
}

/** Adds looked-up values to a thing's attributes, but never overwrites what the person entered. */
export function applyEnrichment({ attributes, attributeMeta, values, source, at }: Enrichment) {
  const result = {
    attributes: { ...attributes },
    attributeMeta: { ...attributeMeta },
    written: [] as string[],
    skipped: [] as string[],
  }
  for (const [key, value] of Object.entries(values)) {
    // The kind has a column of its own.
    if (value === undefined || key === 'kind') continue
    if (source !== 'user' && isUserOwnedPath(attributeMeta, key)) {
      result.skipped.push(key)
      continue
    }
    result.attributes[key] = value
    result.attributeMeta[key] = { source, fetchedAt: at.toISOString() }
    result.written.push(key)
  }
  return result
}
