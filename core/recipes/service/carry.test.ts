import { expect, test } from 'vitest'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { CarryEntry, CarryOver, RecipeRecord, SourceJob } from '../records/recordContents'
import {
  testAmount,
  testChange,
  testIngredient,
  testRecord,
  testStep,
  testVersion,
} from '../records/testRecords'
import { carriedPersonalChange } from './carriedChange'
import { withCarryAnswer } from './carryAnswers'
import { carryNoticeFor } from './carryNotice'
import { carrySheetRows } from './carrySheetRows'
import { carrySummaryOf, unansweredCarryCount } from './carrySummary'

const flour = testIngredient('flour', 'flour', testAmount('200 g', 200, 'g'))
const milk = testIngredient('milk', 'milk', testAmount('1 cup', 1, 'cup'))

const carryOverOf = (entries: CarryEntry[]): CarryOver => ({
  kind: 'carry_over',
  fromVersionId: 'old',
  toVersionId: 'new',
  status: 'done',
  seenAt: null,
  entries,
})

const carryOver = (id: string, entries: CarryEntry[], overrides: Partial<CarryOver> = {}) =>
  testRecord(id, { ...carryOverOf(entries), ...overrides })

const fitted = (changeId: string): CarryEntry => ({ changeId, outcome: 'carried', answer: null })
const open = (changeId: string): CarryEntry => ({ changeId, outcome: 'not_carried', answer: null })
const letGo = (changeId: string): CarryEntry => ({ ...open(changeId), answer: 'let_go' })

function jobThatSaved(savedVersionId: string, overrides: Partial<SourceJob>): RecipeRecord {
  return testRecord('job', {
    kind: 'source_job',
    status: 'ready',
    issues: [],
    error: null,
    recipes: [],
    itemId: 'note' as never,
    candidates: [],
    sources: [],
    automaticReview: false,
    savedVersionId,
    ...overrides,
  })
}

const notice = (records: RecipeRecord[], otherVersionId: string | null = null) =>
  carryNoticeFor({ records, shownVersionId: 'new', otherVersionId })

test.each<[what: string, records: RecipeRecord[], kind: string | undefined]>([
  ['all changes fit the new version', [carryOver('a', [fitted('x')])], 'carried_all'],
  ['one change doesn’t fit', [carryOver('a', [fitted('x'), open('y')])], 'carried_some'],
  [
    'the person has already seen the notice',
    [carryOver('a', [open('y')], { seenAt: '2026-03-01T10:00:00Z' })],
    undefined,
  ],
  ['there were no changes', [carryOver('a', [])], undefined],
  [
    'the changes were carried over to another version',
    [carryOver('a', [open('y')], { toVersionId: 'x' })],
    undefined,
  ],
  [
    'two carry-overs list the same change, and the person has discarded it in one of them',
    [carryOver('a', [open('y')]), carryOver('b', [letGo('y')], { fromVersionId: 'older' })],
    'carried_all',
  ],
  [
    'the person has seen the changes from only one of two versions',
    [
      carryOver('a', [fitted('x')], { seenAt: '2026-03-01T10:00:00Z' }),
      carryOver('b', [open('y')], { fromVersionId: 'older' }),
    ],
    'carried_some',
  ],
])('chooses the right notice about the person’s changes when %s', (_what, records, kind) => {
  expect(notice(records)?.kind).toBe(kind)
  const count = unansweredCarryCount(records, 'new')
  if (kind === 'carried_some') expect(notice(records)).toMatchObject({ notCarried: count })
})

test('shows the notice until the person has decided about every change that didn’t fit', () => {
  const asked = carryOverOf([fitted('x'), open('y'), open('z')])
  const answer = { answer: 'let_go', at: '2026-03-01T10:00:00Z' } as const
  const one = withCarryAnswer(asked, 'y', answer)
  expect(notice([testRecord('a', one)])).toMatchObject({ kind: 'carried_some', notCarried: 1 })
  expect(notice([testRecord('a', withCarryAnswer(one, 'z', answer))])).toBeNull()
})

test.each<[what: string, records: RecipeRecord[], kind: string | undefined]>([
  [
    'the changes couldn’t be carried over',
    [jobThatSaved('apart', { carryFailed: true })],
    'carry_failed',
  ],
  [
    'the changes were carried over',
    [jobThatSaved('apart', {}), carryOver('a', [open('y')])],
    undefined,
  ],
  [
    'the source contains less than the recipe, even if the changes couldn’t be carried over',
    [
      jobThatSaved('apart', {
        carryFailed: true,
        status: 'incomplete',
        issues: [{ field: 'reading', reason: 'Less', acknowledged: false }],
      }),
    ],
    undefined,
  ],
  [
    'the changes couldn’t be carried over and the “source_job” record is gone',
    [carryOver('a', [], { toVersionId: 'apart', status: 'failed' })],
    'carry_failed',
  ],
])(
  'for a version saved without being shown, chooses the right notice when %s',
  (_what, records, kind) => {
    expect(notice(records, 'apart')?.kind).toBe(kind)
  },
)

test('finds the previously shown version if changes came from several versions', () => {
  const records = [
    carryOver('a', [], { fromVersionId: 'first' }),
    carryOver('b', [], { fromVersionId: 'second' }),
  ]
  expect(carrySummaryOf(records, 'new')?.previousVersionId).toBe('first')
  // A job's `carryOverId` names the carry-over from the previously shown version.
  records.push(jobThatSaved('new', { carryOverId: 'b' }))
  expect(carrySummaryOf(records, 'new')?.previousVersionId).toBe('second')
})

test('if a changed line is gone, offers to apply the change to another line or add a new one', () => {
  const sifted = testIngredient('flour', 'sifted flour', testAmount('200 g', 200, 'g'))
  const prepared = { ...flour, preparation: 'sifted' }
  const rest = testStep('rest', 'Let it rest.')
  const timed = { ...rest, durationSeconds: 600 }
  const sugar = testIngredient('sugar', 'sugar')
  const records = [
    testRecord('old', testVersion({ ingredients: [flour], steps: [rest] })),
    testRecord('second', testVersion()),
    testRecord('added', testChange({ type: 'ingredient', id: 'sugar', value: sugar }, 'new')),
    testRecord('changed', testChange({ type: 'ingredient', id: 'flour', value: sifted }, 'old')),
    testRecord('prepared', testChange({ type: 'ingredient', id: 'flour', value: prepared }, 'old')),
    testRecord('timed', testChange({ type: 'step', id: 'rest', value: timed }, 'old')),
    testRecord('removed', testChange({ type: 'ingredient', id: 'flour', value: null }, 'old')),
    testRecord('renamed', testChange({ type: 'title', value: 'Crêpes' }, 'old')),
    // The second version didn't have the changed line either.
    carryOver(
      'a',
      [
        { ...open('changed'), reason: 'line_gone' },
        ...['prepared', 'timed', 'removed', 'renamed', 'gone'].map(open),
      ],
      { fromVersionId: 'second' },
    ),
  ]
  const shown = testVersion({ ingredients: [milk, sugar] })
  const { rows, goBackTo } = carrySheetRows({ records, shownVersionId: 'new', shown })
  expect(goBackTo).toBe('second')
  expect(rows).toMatchObject([
    {
      sentence: 'You changed “200 g flour” to “200 g sifted flour”.',
      reason: 'Not in the new reading.',
      add: { mode: 'pick', lines: [{ id: 'milk', label: '1 cup milk' }], canAppend: true },
    },
    { sentence: 'You changed “200 g flour” to “200 g flour, sifted”.' },
    { sentence: 'You changed “Let it rest.” to “Let it rest. (10 min)”.' },
    { sentence: 'You took off “200 g flour”.', add: { mode: 'pick', canAppend: false } },
    { sentence: 'You called it “Crêpes”.', add: { mode: 'direct' } },
    { sentence: 'You changed the recipe.', add: null },
  ])

  const version = { id: 'new', content: shown }
  const change = testChange({ type: 'ingredient', id: 'flour', value: sifted }, 'old')
  expect(carriedPersonalChange(change, version, 'milk')).toMatchObject({
    sourceRevisionId: 'new',
    target: { id: 'milk', value: { id: 'milk', text: 'sifted flour' } },
  })
  expect(carriedPersonalChange(change, version).target).toEqual(change.target)
  const removal = testChange({ type: 'ingredient', id: 'flour', value: null }, 'old')
  expect(() => carriedPersonalChange(removal, version)).toThrow(RecipeRuleError)
  expect(() => carriedPersonalChange(change, version, 'flour')).toThrow('That line is not in')
})
