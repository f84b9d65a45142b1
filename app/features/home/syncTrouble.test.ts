import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { expect, test } from 'vitest'
import { inStep } from '../../base/library/sampleStatus'
import { syncTrouble } from './syncTrouble'

const unreachable = { trouble: { kind: 'unreachable', detail: 'No answer.' } } as const

test.each<[string, Partial<LibraryStatus>, string | null]>([
  ['a server that was reached a moment ago', { ...unreachable, cutOffMinutes: 4 }, null],
  [
    'a server that hasn’t been reached for minutes',
    { ...unreachable, cutOffMinutes: 5 },
    'Couldn’t reach the server',
  ],
  [
    'changes without an answer, even if the connection comes and goes',
    { ...unreachable, serverSilentMinutes: 7 },
    'The server isn’t answering',
  ],
  [
    'a device that was signed out',
    { trouble: { kind: 'refused', detail: 'invalid_token' } },
    'This device is signed out',
  ],
])('Home warns about %s: %s', (_what, library, title) => {
  expect(syncTrouble({ ...inStep, ...library })).toBe(title)
})
