import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { changesOf, planReset, planTick, planUntick, type StateOfTask } from './tickPlan'

const NOW = '2026-10-01T10:00:00.000000Z'
const LATER = '2026-10-01T10:00:00.000001Z'
const EARLIER = '2026-10-01T09:00:00.000000Z'

function task(id: string, values: Partial<StateOfTask> = {}): StateOfTask {
  const open = { state: 'open', stateAt: null, stateChangeId: null, origin: 'person' } as const
  return { id: idFrom(id), ...open, parentTaskId: null, ...values }
}
const line = (id: string, values: Partial<StateOfTask> = {}) =>
  task(idFrom(id), { parentTaskId: idFrom('list'), ...values })
const done = (stateAt: string | null) => ({ state: 'done', stateAt }) as const

/** Describes each write as "id state time". A star means that the person didn't tap this task. */
const outline = (plan: ReturnType<typeof planTick>) =>
  plan.map(({ id, next, byRule }) => `${id} ${next.state} ${next.stateAt}${byRule ? ' *' : ''}`)

test.each<[string, Parameters<typeof planTick>[0], string[]]>([
  [
    'ticking a task also ticks its open lines, and the task gets the latest completion time',
    {
      tapped: task('list'),
      subtasks: [line('a'), line('b', done(LATER)), line('c', { state: null })],
      parent: null,
      parentSubtasks: [],
    },
    [`list done ${LATER}`, `a done ${NOW} *`, `c done ${NOW} *`],
  ],
  [
    'ticking the last open line also ticks the task',
    {
      tapped: line('a'),
      subtasks: [],
      parent: task('list', { state: null }),
      parentSubtasks: [line('a'), line('b', done(LATER)), line('c', done(EARLIER))],
    },
    [`a done ${NOW}`, `list done ${LATER} *`],
  ],
  [
    'ticking a line leaves the task open while another line is open',
    {
      tapped: line('a'),
      subtasks: [],
      parent: task('list'),
      parentSubtasks: [line('a'), line('b')],
    },
    [`a done ${NOW}`],
  ],
  [
    'ticking a line doesn’t change a task that is already done',
    { tapped: line('a'), subtasks: [], parent: task('list', done(EARLIER)), parentSubtasks: [] },
    [`a done ${NOW}`],
  ],
])('%s', (_case, input, expected) => {
  expect(outline(planTick(input, NOW))).toEqual(expected)
})

test.each([
  [
    'unticking a line also reopens a task that was done after the line',
    EARLIER,
    ['a open null', 'list open null *'],
  ],
  [
    'unticking a line also reopens the task if it isn’t known when the line was done',
    null,
    ['a open null', 'list open null *'],
  ],
  [
    'unticking a line doesn’t reopen a task that was done before the line',
    '2026-10-01T10:00:00.001000Z',
    ['a open null'],
  ],
])('%s', (_case, stateAt, expected) => {
  const plan = planUntick({ tapped: line('a', done(stateAt)), parent: task('list', done(NOW)) })
  expect(outline(plan)).toEqual(expected)
})

test('resetting a task reopens its completed lines, then the task itself', () => {
  const subtasks = [line('a', done(NOW)), line('b')]
  const reset = planReset({ task: task('list', done(NOW)), subtasks })
  expect(outline(reset)).toEqual(['a open null *', 'list open null *'])
  expect(planReset({ task: task('list'), subtasks: [line('b')] })).toEqual([])
})

test('ticking a task that AI found makes it the person’s own, but not its lines', () => {
  const found = { origin: 'found', stateChangeId: 'op' } as const
  const plan = planTick(
    { tapped: task('list', found), subtasks: [line('a', found)], parent: null, parentSubtasks: [] },
    NOW,
  )
  const after = { state: 'done', stateAt: NOW }
  expect(plan.map(({ payload }) => payload)).toEqual([{ ...after, origin: 'person' }, after])
  const before = { state: 'open', stateAt: null, beforeChangeId: 'op', after }
  expect(changesOf(plan)).toEqual([
    { id: 'list', ...before, originChange: { before: 'found', after: 'person' } },
    { id: 'a', ...before },
  ])
})
