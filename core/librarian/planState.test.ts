import { expect, test } from 'vitest'
import { type AgentRun, RUN_KINDS } from '../wire/agentRuns'
import type { ActStatus, ChangeSetDetail } from '../wire/librarian'
import { NO_FACTS } from './describeAct'
import { planState, shapeRequestFor } from './planState'

const act = (id: string, opType: string, status: ActStatus) => ({
  id,
  opType,
  status,
  summary: id,
  rationale: null,
  targetItemId: null,
  targetCategoryId: null,
  facts: { ...NO_FACTS, name: id, notes: 2 },
  payload: { itemIds: ['a', 'b'] },
})

/** A plan with a new fendle, notes that fit nowhere, and an old fendle to remove. */
const detailOf = (...statuses: [ActStatus, ActStatus, ActStatus]): ChangeSetDetail => ({
  changeSet: {
    id: 'plan',
    source: 'rebuild',
    title: null,
    status: 'open',
    shape: null,
    accepted: [],
  },
  actions: [
    act('Plants', 'file_cluster', statuses[0]),
    act('nowhere', 'unfile_items', statuses[1]),
    act('Old', 'delete_category', statuses[2]),
  ],
})

const run = (kind: string, summary: AgentRun['summary'], finishedAt: string | null): AgentRun => ({
  id: 'run',
  kind,
  trigger: 'person',
  status: '',
  startedAt: '2026',
  finishedAt,
  summary: { changeSetId: 'plan', total: 3, ...summary },
})

const stateOf = (detail: ChangeSetDetail | undefined, runs: AgentRun[] = [], applying = false) =>
  planState({
    detail,
    detailFailed: false,
    runs,
    applying: applying ? { applied: 0, total: 3 } : null,
  })

test.each([
  ['loading', 'before the plan has been read', undefined],
  ['open', 'while all acts are proposed', detailOf('proposed', 'proposed', 'proposed')],
  [
    'set_aside',
    'if all acts were dismissed or declined',
    detailOf('dismissed', 'dismissed', 'declined'),
  ],
  ['put_back', 'after its acts were undone', detailOf('undone', 'dismissed', 'undone')],
  ['applied', 'if no act is left to apply', detailOf('applied', 'dismissed', 'applied')],
  ['partial', 'if another act can still be applied', detailOf('applied', 'applied', 'proposed')],
])('the state of a plan is "%s" %s', (kind, _when, detail) => {
  expect(stateOf(detail).kind).toBe(kind)
})

test.each([
  ['building new fendles', RUN_KINDS.apply, { applied: 1 }, 'Building 1 of 1 fendle', 1 / 3],
  [
    'removing old fendles',
    RUN_KINDS.apply,
    { applied: 2, phase: 'old_fendles' },
    'Removing 0 of 1 old fendle',
    2 / 3,
  ],
  [
    'restoring the old fendles, never above 100%',
    RUN_KINDS.undo,
    { undone: 7 },
    'Putting back 3 of 3',
    1,
  ],
  ['a run of unknown length', RUN_KINDS.undo, { total: undefined }, 'Putting back 0 of 0', null],
])('describes the progress of %s', (_, kind, summary, phrase, fraction) => {
  const state = stateOf(detailOf('applied', 'applied', 'proposed'), [run(kind, summary, null)])
  expect(state).toMatchObject({ phrase, fraction })
})

test('shows a plan as being applied as soon as its acts are sent, but not while another plan is applied', () => {
  const detail = detailOf('proposed', 'proposed', 'proposed')
  expect(stateOf(detail, [], true)).toMatchObject({
    kind: 'applying',
    phrase: 'Building 0 of 1 fendle',
  })
  const other = run(RUN_KINDS.apply, { changeSetId: 'other' }, null)
  expect(stateOf(detail, [other]).kind).toBe('open')
})

test('lists failed acts with the reasons from the last run, if it gave any', () => {
  const failed = (message: string) =>
    run(RUN_KINDS.apply, { failures: [{ actionId: 'nowhere', message }] }, '2026')
  const runs = [failed('Newer.'), failed('Older.')]
  expect(stateOf(detailOf('applied', 'proposed', 'proposed'), runs)).toMatchObject({
    buildFailures: [{ name: '2 notes without a fendle', why: 'Newer.' }],
    removeFailures: [{ name: 'Old', why: 'It still holds notes' }],
  })
  // A declined act can't be retried, but its failure is still listed.
  expect(stateOf(detailOf('applied', 'declined', 'applied'), runs)).toMatchObject({
    kind: 'applied',
    buildFailures: [{ why: 'Newer.' }],
  })
  expect(stateOf(detailOf('applied', 'undone', 'undone'), runs)).toMatchObject({
    undoFailures: [{ name: 'Plants', why: null }],
  })
})

test.each([
  [
    'applies all acts if notes may be taken off their fendles',
    true,
    ['Plants', 'nowhere', 'Old'],
    [],
  ],
  [
    'if notes must stay on their fendles, declines acts that only take them off',
    false,
    ['Plants', 'Old'],
    ['nowhere'],
  ],
])('%s', (_case, unfile, apply, decline) => {
  const { actions } = detailOf('proposed', 'proposed', 'proposed')
  const request = shapeRequestFor(actions, unfile)
  expect(request.apply.map(({ id }) => id)).toEqual(apply)
  expect(request.decline.map(({ id }) => id)).toEqual(decline)
})
