import { NOTHING_UNSENT } from '@fendles/client/library/unsentWork'
import { expect, test } from 'vitest'
import { flushOutcome } from './phoneSessionDeps'

test.each([
  ['nothing', {}, 'online', 'done'],
  ['a change', { sendable: 1, changes: 1 }, 'online', 'no_answer'],
  ['a change', { sendable: 1, changes: 1 }, 'offline', 'offline'],
  ['an unfinished note', { unfinishedNotes: 1 }, 'online', 'kept_here'],
  ['a failed upload', { failedFiles: 1 }, 'online', 'refused'],
  [
    'a refused note’s file and an unfinished note',
    { blockedFiles: 1, unfinishedNotes: 1 },
    'online',
    'refused_some',
  ],
] as const)('if sending leaves %s while $2, it reports "$3"', (_left, counts, network, outcome) => {
  const { sendable = 0, ...kinds } = { sendable: 0, ...counts }
  const total = Object.values(kinds).reduce((sum, count) => sum + count, 0)
  expect(flushOutcome({ ...NOTHING_UNSENT, ...kinds, sendable, total }, network)).toBe(outcome)
})
