import { NOTHING_UNSENT } from '@fendles/client/library/unsentWork'
import { expect, test } from 'vitest'
import { refreshClient } from './refreshClient'
import { inStep } from './sampleStatus'
import { syncFully } from './syncFully'

test.each([
  [
    'a refresh succeeds although a draft is unsent',
    1,
    { unfinishedNotes: 1, total: 1 },
    { kind: 'updated' },
  ],
  [
    'a refresh reports a change that is still unsent',
    1,
    { changes: 1, total: 1, sendable: 1 },
    { kind: 'unsent_left' },
  ],
  ['a refresh succeeds although the clock was set back', 3, {}, { kind: 'updated' }],
])('%s', async (_, before, left, result) => {
  let lastSyncedAt = before
  const client = {
    status: { getSnapshot: () => ({ ...inStep, lastSyncedAt }), subscribe: () => () => {} },
    send: async () => {},
    reconnect: async () => {
      lastSyncedAt = 2
    },
    flush: async () => ({ ...NOTHING_UNSENT, ...left }),
  }
  expect(await refreshClient(client)).toEqual(result)
})

test.each([
  ['a full sync succeeds if a change is sent at the third attempt', [1, 1, 0], { kind: 'updated' }],
  ['a full sync reports changes that remain unsent', [2], { kind: 'unsent_left' }],
] as const)('%s', async (_, counts, result) => {
  const left: number[] = [...counts]
  let lastSyncedAt = 1
  const client = {
    status: { getSnapshot: () => ({ ...inStep, lastSyncedAt }), subscribe: () => () => {} },
    send: async () => {},
    reconnect: async () => {
      lastSyncedAt = 2
    },
    flush: async () => ({
      ...NOTHING_UNSENT,
      sendable: (left.length > 1 ? left.shift() : left[0]) ?? 0,
    }),
  }
  expect(await syncFully(client)).toEqual(result)
})
