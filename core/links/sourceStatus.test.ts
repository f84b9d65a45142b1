import { expect, test } from 'vitest'
import { parseSourceStatus, sourceAvailability } from './sourceStatus'

test.each([
  [' enriched ', { kind: 'enriched' }],
  ['fetch_failed:timeout', { kind: 'fetch_failed', failure: { reason: 'timeout' } }],
  ['fetch_failed:http_404', { kind: 'fetch_failed', failure: { reason: 'http', status: 404 } }],
  ['fetch_failed:http_gone', { kind: 'fetch_failed', failure: { reason: 'unknown' } }],
  ['later', { kind: 'unknown' }],
  [404, { kind: 'unknown' }],
])('parses the stored status %j', (stored, status) => {
  expect(parseSourceStatus(stored)).toEqual(status)
})

test.each([
  ['fetch_failed:http_404', 'gone'],
  ['fetch_failed:http_410', 'gone'],
  ['fetch_failed:http_500', 'available'],
  ['fetch_failed:blocked', 'available'],
  ['fetch_failed:odd', 'unknown'],
  ['no_url', 'available'],
  ['enriched', 'unknown'],
  [null, 'unknown'],
])('an unread page with the status %j counts as %s', (sourceStatus, availability) => {
  expect(sourceAvailability({ hasEnrichment: false, sourceStatus })).toBe(availability)
  const withEnrichment = sourceAvailability({ hasEnrichment: true, sourceStatus })
  expect(withEnrichment).toBe(availability === 'gone' ? 'gone' : 'available')
})
