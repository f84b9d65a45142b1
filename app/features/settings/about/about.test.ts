import { expect, test } from 'vitest'
import { feedbackDraftUrl } from './feedbackDraft'
import { runningUpdateLabel } from './runningUpdate'

test('a feedback email leaves room for the person’s text above the details about the app', () => {
  const url = new URL(
    feedbackDraftUrl('help@example.org', {
      version: '1.2 & more',
      build: null,
      platform: 'iOS 19',
    }),
  )
  expect(url.pathname).toBe('help@example.org')
  expect(Object.fromEntries(url.searchParams)).toEqual({
    subject: 'Fendles feedback',
    body: '\n\nFendles version: 1.2 & more\nBuild: Unavailable\nPlatform: iOS 19',
  })
})

test.each([
  ['Not available', 'in builds that don’t receive updates', null],
  ['Update ready', 'once an update has been downloaded', { madeAt: null, ready: 'b' }],
  ['Included with app', 'before the first update', { madeAt: null, ready: null }],
  ['Mar 2, 2026', 'after an update', { madeAt: new Date(2026, 2, 2).getTime(), ready: null }],
])('shows “%s” %s', (label, _when, updates) => {
  const state = { available: null, isDownloading: false, ready: updates?.ready ?? null }
  const port = updates && { madeAt: updates.madeAt, getState: () => state }
  expect(runningUpdateLabel(port, 'en')).toBe(label)
})
