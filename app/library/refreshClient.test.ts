import { NOTHING_UNSENT } from '@fendles/client/library/unsentWork'
import { expect, test } from 'vitest'
import { inStep } from '../sync/sampleStatus'
import { refreshClient } from './refreshClient'

test.each([
  ['a draft', { unfinishedNotes: 1, total: 1 }, { kind: 'updated' }],
  ['a change', { changes: 1, total: 1, sendable: 1 }, { kind: 'unsent_left', count: 1 }],
])('a refresh that leaves %s', async (_, left, result) => {
  let lastSyncedAt = 1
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
