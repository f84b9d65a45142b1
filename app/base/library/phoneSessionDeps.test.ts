import { NOTHING_UNSENT } from '@fendles/client/library/unsentWork'
import { expect, test } from 'vitest'
import { flushOutcome } from './phoneSessionDeps'

test.each([
  ['nothing', {}, 'online', 'done'],
  ['a change', { sendable: 1, changes: 1 }, 'online', 'no_answer'],
  ['a change', { sendable: 1, changes: 1 }, 'offline', 'offline'],
  ['an unfinished note', { unfinishedNotes: 1 }, 'online', 'kept_here'],
  ['a failed upload', { failedFiles: 1 }, 'online', 'refused'],
  ['a change', { sendable: 1, changes: 1 }, 'signed out', 'signed_out'],
  ['what the server has lost', { onlyHere: 1 }, 'online', 'giving_back'],
  [
    'a refused note’s file and an unfinished note',
    { blockedFiles: 1, unfinishedNotes: 1 },
    'online',
    'refused_some',
  ],
] as const)('if sending leaves %s while $2, it reports "$3"', (_left, counts, state, outcome) => {
  const { sendable = 0, ...kinds } = { sendable: 0, ...counts }
  const total = Object.values(kinds).reduce((sum, count) => sum + count, 0)
  const network = state === 'offline' ? state : 'online'
  const trouble = state === 'signed out' ? ({ kind: 'refused', detail: '' } as const) : null
  const left = { ...NOTHING_UNSENT, ...kinds, sendable, total }
  expect(flushOutcome(left, { network, trouble })).toBe(outcome)
})
