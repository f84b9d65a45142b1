import { parsedJson } from '../values/parsedJson'
import { isRecord } from '../values/recordOf'

/** What the server read from the page a note links to. Other fields are ignored. */
export type LinkEnrichment = { title?: unknown; siteName?: unknown; provider?: unknown }

/** Parses a stored enrichment: an object, its JSON text, or JSON text encoded twice. */
export function enrichmentOf(stored: unknown): Record<string, unknown> | null {
  if (typeof stored === 'string') return enrichmentOf(parsedJson(stored))
  return isRecord(stored) ? stored : null
}
