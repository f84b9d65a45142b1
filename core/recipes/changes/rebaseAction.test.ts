import { expect, test } from 'vitest'
import { newId } from '../../ids/recordId'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import type { RecipeRecord, RecipeRecordContent } from '../records/recordContents'
import {
  testAmount,
  testChange,
  testFood,
  testIngredient,
  testRecord,
  testSelection,
  testVersion,
} from '../records/testRecords'
import { rebaseAction } from './rebaseAction'

type Part = RecipeActionPayload['operations'][number]

const eggs = testIngredient('eggs', 'eggs', testAmount('2', 2))
const dozen = testAmount('12', 12)
const largeEggs = testChange({
  type: 'ingredient',
  id: 'eggs',
  value: { ...eggs, text: 'large eggs' },
})
const beatenEggs = testChange({
  type: 'ingredient',
  id: 'eggs',
  value: { ...eggs, preparation: 'beaten' },
})
const selection = (overrides = {}) => testSelection({ cookingServings: 4, ...overrides })
const entry = (changeId: string, answer: 'added' | 'let_go' | null) =>
  ({ changeId, outcome: 'not_carried', answer }) as const
const carryOver = (...entries: ReturnType<typeof entry>[]): RecipeRecordContent => ({
  kind: 'carry_over',
  fromVersionId: 'version',
  toVersionId: 'second',
  status: 'done',
  seenAt: null,
  entries,
})

const VERSION = testRecord('version', testVersion({ ingredients: [eggs] }))
const READ_AGAIN = testRecord(
  'second',
  testVersion({ yield: 8, ingredients: [{ ...eggs, text: 'eggs, free-range' }] }),
  { createdAt: '2026-04-01T10:00:00.000Z' },
)

/** A change that was planned before the other device's changes were known. */
function action(...changes: { id: string; content: RecipeRecordContent; op?: 'delete' }[]) {
  const firstSelection = { id: 'choice', revision: 1, content: selection(), deleted: false }
  const recipeId = VERSION.recipeId
  return {
    recipeId,
    recipePrecondition: {
      name: 'Soup',
      nameStatus: null,
      attributes: {},
      records: [firstSelection],
    },
    taskPreconditions: [],
    operations: changes.map(({ id: entityId, content, op = 'upsert' as const }): Part => {
      const payload = { recipeId, expectedRevision: 0, content }
      return { opId: newId(), clientUpdatedAt: '', entity: 'recipe_record', entityId, op, payload }
    }),
  }
}

function rebase(change: ReturnType<typeof action>, ...records: RecipeRecord[]) {
  const context = { ...change.recipePrecondition, name: 'Soup today' }
  const now = { context, records: [VERSION, ...records], tasks: new Map() }
  const planned = rebaseAction(change, now, { newId: () => 'new', at: 'now' })
  if (planned) expect(planned.recipePrecondition).toBe(context)
  return planned?.operations.map(({ entityId, op, payload }) => {
    if (!('content' in payload)) return expect.unreachable()
    const { expectedRevision, content } = payload
    return { id: entityId, op, expectedRevision, content }
  })
}

const choice = testRecord('choice', selection(), { revision: 3 })
const theirs = testRecord('theirs', testChange({ type: 'ingredient', id: 'eggs', value: null }), {
  revision: 2,
})

test.each<[string, ReturnType<typeof action>, RecipeRecord[], unknown]>([
  [
    'a correction replaces the other device’s correction of the same line',
    action({ id: 'mine', content: largeEggs }),
    [theirs],
    [{ id: 'theirs', op: 'upsert', expectedRevision: 2, content: largeEggs }],
  ],
  [
    'a correction keeps what the other device changed in other fields of the line',
    action({ id: 'mine', content: largeEggs }),
    [testRecord('theirs', beatenEggs)],
    [
      {
        id: 'theirs',
        content: { target: { value: { text: 'large eggs', preparation: 'beaten' } } },
      },
    ],
  ],
  [
    'an equal correction isn’t written twice',
    action({ id: 'mine', content: largeEggs }),
    [testRecord('theirs', largeEggs)],
    undefined,
  ],
  [
    'a correction that doesn’t exist can’t be undone',
    action({ id: 'mine', content: largeEggs, op: 'delete' }),
    [],
    undefined,
  ],
  [
    'a correction is also applied to a newer version of the recipe',
    action({ id: 'mine', content: largeEggs }),
    [READ_AGAIN, testRecord('choice', selection({ sourceRevisionId: 'second' }))],
    [
      { id: 'mine', expectedRevision: 0 },
      { id: 'new', expectedRevision: 0, content: { ...largeEggs, sourceRevisionId: 'second' } },
    ],
  ],
  [
    'a food that the person chose is also used for a newer version of the recipe',
    action({ id: 'mine', content: testFood({ ingredientId: 'eggs', amount: eggs.amount }) }),
    [
      { ...READ_AGAIN, content: testVersion({ ingredients: [{ ...eggs, amount: dozen }] }) },
      testRecord('choice', selection({ sourceRevisionId: 'second' })),
    ],
    [{ id: 'mine' }, { content: { sourceRevisionId: 'second', amount: dozen } }],
  ],
  [
    'the person is asked about a correction that doesn’t fit the new version',
    action({ id: 'mine', content: largeEggs }),
    [
      { ...READ_AGAIN, content: testVersion() },
      testRecord('choice', selection({ sourceRevisionId: 'second' })),
    ],
    [{ id: 'mine' }, { id: 'new', content: carryOver({ ...entry('mine', null) }) }],
  ],
  [
    'chosen servings stay the same if a newer version of the recipe has a different yield',
    action({ id: 'choice', content: selection({ cookingServings: 12, batchScale: 3 }) }),
    [READ_AGAIN, testRecord('choice', selection({ sourceRevisionId: 'second' }))],
    [{ content: { sourceRevisionId: 'second', cookingServings: 12, batchScale: 1.5 } }],
  ],
  [
    'a correction doesn’t replace the servings that another device has chosen',
    action({ id: 'mine', content: largeEggs }, { id: 'other choice', content: selection() }),
    [testRecord('choice', selection({ cookingServings: 2, batchScale: 0.5 }))],
    [{ id: 'mine' }],
  ],
  [
    'choosing another version replaces the other device’s choice',
    action({ id: 'choice', content: selection({ sourceRevisionId: 'second' }) }),
    [READ_AGAIN, choice],
    [{ id: 'choice', expectedRevision: 3, content: { sourceRevisionId: 'second' } }],
  ],
  [
    'a question answered on another device keeps its answer',
    action({ id: 'carry', content: carryOver(entry('a', 'added'), entry('b', 'let_go')) }),
    [testRecord('carry', carryOver(entry('a', 'let_go'), entry('b', null)))],
    [{ content: carryOver(entry('a', 'let_go'), entry('b', 'let_go')) }],
  ],
])('two devices change a recipe: %s', (_case, change, records, expected) => {
  const planned = rebase(change, ...records)
  if (expected === undefined) expect(planned).toBeUndefined()
  else expect(planned).toMatchObject(expected as object)
})
