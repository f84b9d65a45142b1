type FetchFailure =
  { reason: (typeof PLAIN_REASONS)[number] | 'unknown' } | { reason: 'http'; status: number }

/** Whether the server could fetch a saved link. */
type SourceStatus =
  | { kind: 'no_url' | 'enriched' | 'not_attempted' | 'unknown' }
  | { kind: 'fetch_failed'; failure: FetchFailure }

type SourceAvailability = 'available' | 'gone' | 'unknown'

const SOURCE_GONE_HTTP_STATUSES: readonly number[] = [404, 410]

const PLAIN_REASONS = ['blocked', 'timeout', 'network_error', 'no_signal', 'retry_backoff'] as const
const FAILED_PREFIX = 'fetch_failed:'

export function parseSourceStatus(stored: unknown): SourceStatus {
  const status = typeof stored === 'string' ? stored.trim() : ''
  if (status.startsWith(FAILED_PREFIX)) {
    return { kind: 'fetch_failed', failure: parseFailure(status.slice(FAILED_PREFIX.length)) }
  }
  if (status === 'no_url' || status === 'enriched' || status === 'not_attempted') {
    return { kind: status }
  }
  return { kind: 'unknown' }
}

/** A page only counts as gone if its server says so, because other failures may be temporary. */
export function sourceAvailability(source: {
  hasEnrichment: boolean
  sourceStatus: string | null
}): SourceAvailability {
  const status = parseSourceStatus(source.sourceStatus)
  const failure = status.kind === 'fetch_failed' ? status.failure : null
  if (failure?.reason === 'http' && SOURCE_GONE_HTTP_STATUSES.includes(failure.status))
    return 'gone'
  if (source.hasEnrichment || status.kind === 'no_url') return 'available'
  return failure === null || failure.reason === 'unknown' ? 'unknown' : 'available'
}

function parseFailure(text: string): FetchFailure {
  const httpStatus = /^http_(\d+)$/.exec(text)?.[1]
  if (httpStatus !== undefined) return { reason: 'http', status: Number(httpStatus) }
  return { reason: PLAIN_REASONS.find((reason) => reason === text) ?? 'unknown' }
}
