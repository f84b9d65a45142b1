import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { expect, test } from 'vitest'
import {
  isCoveredByPass,
  lastPassWithChanges,
  passReceipt,
  shapeReceipt,
} from './librarianReceipts'

const now = new Date('2026-03-05T12:00:00Z')
const hoursAgo = (hours: number) => new Date(now.getTime() - hours * 3600_000).toISOString()

const run = (kind: string, hours: number, summary: AgentRun['summary']): AgentRun => ({
  id: `${kind} ${hours}`,
  kind,
  trigger: 'night',
  status: 'succeeded',
  summary,
  startedAt: hoursAgo(hours + 1),
  finishedAt: hoursAgo(hours),
})
const pass = (hours: number, applied: number, more = {}) =>
  run('caretaker', hours, {
    digest: `Moved ${applied}.`,
    appliedChangeSetId: 'done',
    counts: { refiles: { applied, proposed: 0 } },
    ...more,
  })

test.each([
  ['after last night’s run', [pass(9, 3)]],
  ['even if a later run changed nothing', [pass(1, 0), pass(9, 3)]],
])('the home screen says what the Librarian changed, %s', (_case, runs) => {
  expect(passReceipt({ runs, changeSetIds: ['done'], now })?.title).toBe('Moved 3.')
})

test.each([
  ['a run a day ago', [pass(24, 3)]],
  ['a run that was undone', [pass(9, 3, { appliedChangeSetId: 'gone' })]],
  [
    'a run that was undone, even if an earlier one wasn’t',
    [pass(1, 2, { appliedChangeSetId: 'gone' }), pass(9, 3)],
  ],
  ['a run without a summary', [pass(9, 3, { digest: null })]],
])('the home screen has no receipt for %s', (_case, runs) => {
  expect(passReceipt({ runs, changeSetIds: ['done'], now })).toBeNull()
})

test('the receipt of a run covers only filings made during that run', () => {
  const last = lastPassWithChanges([pass(1, 0), pass(9, 3)], now)
  const isCovered = (hours: number, madeHours = 20) =>
    isCoveredByPass(last, { filedAt: hoursAgo(hours), madeAt: hoursAgo(madeHours) })
  expect([isCovered(8.5), isCovered(9.5), isCovered(10.5)]).toEqual([false, true, false])
  // The receipt doesn't cover a note that was saved while the Librarian was working.
  expect(isCovered(9.5, 9.6)).toBe(false)
})

const applied = (hours: number, changes: number, changeSetSource = 'rebuild') =>
  run('change_set_apply', hours, { changeSetId: 'shape', changeSetSource, applied: changes })
const undone = run('change_set_undo', 1, { changeSetId: 'shape', undone: 12 })

test('the home screen has a receipt after the Librarian has applied a plan for new fendles', () => {
  expect(shapeReceipt({ runs: [applied(1, 12)], now })?.changeSetId).toBe('shape')
})

test.each([
  ['a plan for new fendles that was undone', [undone, applied(1, 12)]],
  ['a plan for new fendles that was applied a day ago', [applied(25, 12)]],
  ['a plan for new fendles that changed nothing', [applied(1, 0)]],
  ['a change set from a conversation', [applied(1, 12, 'chat')]],
])('the home screen has no receipt for %s', (_case, runs) => {
  expect(shapeReceipt({ runs, now })).toBeNull()
})
