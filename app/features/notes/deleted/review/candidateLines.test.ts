import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { expect, test } from 'vitest'
import { candidateLines } from './candidateLines'

const PLAIN: RestoreCandidate = {
  id: idFrom('a'),
  name: 'Pack',
  kind: 'task',
  state: null,
  stateAt: null,
  dueOn: null,
  dueTime: null,
  dueZone: null,
  parentId: null,
  parentName: null,
  recurrence: null,
  remind: null,
  attributes: {},
  anchorText: null,
  entityDeleted: null,
  linkDeleted: null,
  newerDeletion: false,
  version: '',
}

test.each<[string, Partial<RestoreCandidate>, string[]]>([
  ['a saved place', { kind: 'place' }, ['Linked place', 'Still saved']],
  [
    'a task with its day',
    { state: 'open', dueOn: '2026-03-02', dueTime: '09:00', dueZone: 'Europe/Rome' },
    ['Task', 'State: To do', 'Day: 2026-03-02 09:00 (Europe/Rome)', 'Still saved'],
  ],
  [
    'a task with an unknown repeat and reminder',
    { recurrence: 'no rule', remind: 'sometimes' },
    ['Task', 'Repeats: schedule needs review', 'Reminder: set', 'Still saved'],
  ],
  [
    'a task from formatted text',
    { anchorText: '- [ ] **Call** Ana' },
    ['Task', 'From this note: Call Ana', 'Still saved'],
  ],
  [
    'a subtask of another task in the list',
    { parentId: 'b' },
    ['Task', 'Parent task: Trip', 'Still saved'],
  ],
  [
    'a subtask of a missing task',
    { parentId: 'gone' },
    ['Task', 'Parent task is unavailable', 'Still saved'],
  ],
  [
    'a task that was deleted after its note',
    { entityDeleted: 'some day', newerDeletion: true },
    ['Task', 'Deleted: some day', 'Deleted later; cannot be restored here.'],
  ],
])('when restoring tasks and links, describes %s', (_what, candidate, lines) => {
  const all = [{ ...PLAIN, id: idFrom<ThingId>('b'), name: 'Trip' }]
  expect(candidateLines({ ...PLAIN, ...candidate }, all)).toEqual(lines)
})
