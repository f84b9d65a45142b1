import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { expect, test } from 'vitest'
import { inStep, offline } from './sampleStatus'
import { syncStripOf } from './useSyncStrip'

const unreachable = { trouble: { kind: 'unreachable', detail: 'No answer.' } } as const

test.each<[string, Partial<LibraryStatus>, string | undefined]>([
  ['without a network', offline, 'offline'],
  ['if the server can’t be reached', { ...unreachable, cutOffMinutes: 1 }, 'offline'],
  ['after a short interruption', { ...unreachable, cutOffMinutes: 0 }, undefined],
])('the line above the tabs %s: %j', (_when, status, kind) => {
  expect(syncStripOf({ ...inStep, ...status })?.kind).toBe(kind)
})
