import { newId } from '@fendles/core/ids/recordId'
import { applyRefusedActions } from '@fendles/core/recipes/changes/applyRefusedActions'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { StoredRecipe } from '@fendles/core/recipes/reader/recipeStore'
import type { RecipeRecordContent } from '@fendles/core/recipes/records/recordContents'
import {
  testAmount,
  testChange,
  testFood,
  testIngredient,
  testRecord,
  testSelection,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import { expect, test } from 'vitest'
import { recoveryRows } from './recoveryRows'

const flour = testIngredient('flour', 'flour', testAmount('200 g', 200, 'g'))
const salt = testIngredient('salt', 'salt', testAmount('to taste', null))
const version = testVersion({
  ingredients: [flour, salt],
  equipment: [{ id: 'pan', text: 'Pan', origin: 'source', size: null }],
  steps: [testStep('mix', 'Mix.'), testStep('bake', 'Bake.')],
})

const records = [
  testRecord('version', version),
  testRecord('choice', testSelection({ cookingServings: 4 })),
]
const stored: StoredRecipe = {
  recipeId: newId(),
  context: { name: 'Tart', nameStatus: null, attributes: {}, records: [] },
  state: {
    records: records.map((record) => ({ ...record, status: 'saved', error: null })),
    conflicts: [],
    groupConflicts: [],
  },
}

function refused(content: RecipeRecordContent): RecipeActionPayload {
  const { recipeId } = records[0] ?? expect.unreachable()
  const stamp = { opId: newId(), clientUpdatedAt: '' }
  const payload = { recipeId, expectedRevision: 0, content }
  const part = { ...stamp, entity: 'recipe_record', entityId: newId(), op: 'upsert' } as const
  return { recipeId, taskPreconditions: [], operations: [{ ...part, payload }] }
}

const ingredient = (id: string, value: typeof flour | null) =>
  testChange({ type: 'ingredient', id, value })

test.each<[string, RecipeRecordContent | null, object[]]>([
  [
    'a changed amount',
    ingredient('flour', { ...flour, amount: testAmount('250 g', 250, 'g') }),
    [{ label: 'Flour', before: '200 g', after: '250 g' }],
  ],
  [
    'a changed name',
    ingredient('flour', { ...flour, text: 'rye flour' }),
    [{ label: 'Flour', before: '200 g flour', after: '200 g rye flour' }],
  ],
  [
    'a removed ingredient',
    ingredient('flour', null),
    [{ label: 'Flour', before: '200 g', after: null, isRemoved: true }],
  ],
  [
    'an added ingredient',
    ingredient('oil', testIngredient('oil', 'oil', testAmount('2 tbsp', 2, 'tbsp'))),
    [{ label: 'Oil', before: null, after: '2 tbsp', isRemoved: false }],
  ],
  [
    'an added ingredient without an amount',
    ingredient('herbs', testIngredient('herbs', 'herbs', testAmount('', null))),
    [{ label: 'Herbs', before: null, after: null }],
  ],
  [
    'a changed step',
    testChange({ type: 'step', id: 'bake', value: testStep('bake', 'Bake well.') }),
    [{ label: 'Step 2', before: 'Bake.', after: 'Bake well.' }],
  ],
  [
    'the changed duration of a step',
    testChange({
      type: 'step',
      id: 'bake',
      value: testStep('bake', 'Bake.', { durationSeconds: 900 }),
    }),
    [{ label: 'Step 2', before: null, after: '15 min' }],
  ],
  [
    'nothing if only the equipment of a step has changed',
    testChange({
      type: 'step',
      id: 'mix',
      value: testStep('mix', 'Mix.', { equipmentIds: ['pan'] }),
    }),
    [],
  ],
  [
    'a changed order',
    testChange({ type: 'step_order', ids: ['bake', 'mix'] }),
    [{ label: 'Order of the steps', before: null, after: null }],
  ],
  [
    'changed servings',
    testSelection({ cookingServings: 6, batchScale: 1.5 }),
    [{ label: 'Servings', before: '4', after: '6' }],
  ],
  [
    'what the person wrote about cooking',
    {
      kind: 'occurrence',
      sourceRevisionId: 'version',
      personalChanges: [],
      sessionChanges: [],
      sessionId: null,
      occurredAt: '2026-05-01T10:00:00.000Z',
      cookingServings: 4,
      batchScale: 1,
      note: 'More salt',
    },
    [{ label: 'A time you made it', before: null, after: 'More salt' }],
  ],
  [
    'a change that isn’t visible in the recipe',
    testFood(),
    [{ label: 'The food behind an ingredient' }],
  ],
  [
    'a change that this version of the app can’t read',
    null,
    [{ label: expect.stringContaining('can’t read') }],
  ],
])('the review of refused changes lists %s', (_what, content, rows) => {
  const actions = [content && refused(content)]
  const readable = actions.filter((action) => action !== null)
  const mine = applyRefusedActions(stored, readable, { newId, at: '2026-05-01T10:00:00.000Z' })
  const reviewed = { saved: loadedRecipe(stored), mine: loadedRecipe(mine), actions }
  expect(recoveryRows({ ...reviewed, locale: 'en-GB' })).toEqual(
    rows.map((row) => expect.objectContaining(row)),
  )
})
