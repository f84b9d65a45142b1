import { expect, test } from 'vitest'
import {
  changeRecipeCook,
  changeRecipeCookBatch,
  checkRecipeUse,
  finishRecipeCook,
  moveRecipeCook,
  restartRecipeCook,
  startRecipeCook,
} from './cookingSession'
import { recipeCookingVersion } from './recipeCookingVersion'
import { savedChange, testChange, testSelection, testStep, testVersion } from './testRecords'

const uses = [{ id: 'salting', ingredientId: 'salt', amount: null }]
const [CUT, FRY] = [
  testStep('cut', 'Cut', { ingredientUses: uses }),
  testStep('fry', 'Fry', { ingredientUses: uses }),
]
const BASE = testVersion({ steps: [CUT, FRY] })
const selection = testSelection({ cookingServings: 4 })
const started = startRecipeCook({ base: BASE, selection, personalChanges: [] })
const without = (id: string) => testChange({ type: 'step', id, value: null })

test('starts cooking at the first step that the person hasn’t deleted', () => {
  const forOtherVersion = { ...without('fry'), sourceRevisionId: 'other' }
  const personalChanges = [savedChange('a', without('cut')), savedChange('b', forOtherVersion)]
  expect(startRecipeCook({ base: BASE, selection, personalChanges })).toMatchObject({
    currentStepId: 'fry',
    personalChanges: [{ id: 'a' }],
    cookingServings: 4,
    sessionChangesRevision: 0,
    finishedAt: null,
  })
})

test('after the recipe’s steps are edited, keeps the current step and the ticks, except those of deleted steps', () => {
  const use = (stepId: string) => ({ stepId, ingredientUseId: 'salting' })
  const ticked = ['cut', 'fry'].reduce(
    (cook, stepId) => checkRecipeUse(cook, BASE, { ...use(stepId), checked: true }),
    moveRecipeCook(started, BASE, 'fry'),
  )
  const withoutCut = changeRecipeCook(ticked, BASE, without('cut'))
  expect(withoutCut).toMatchObject({ currentStepId: 'fry', checkedUses: [use('fry')] })
  expect(withoutCut.sessionChangesRevision).toBe(1)
  const withoutFry = changeRecipeCook(ticked, BASE, without('fry'))
  expect(withoutFry).toMatchObject({ currentStepId: 'cut', checkedUses: [use('cut')] })
  expect(() => moveRecipeCook(withoutFry, BASE, 'fry')).toThrow('Step not found.')
  expect(() => checkRecipeUse(withoutFry, BASE, { ...use('fry'), checked: true })).toThrow()

  const unticked = checkRecipeUse(ticked, BASE, { ...use('cut'), checked: false })
  expect(unticked.checkedUses).toEqual([use('fry')])
  expect(restartRecipeCook(withoutCut, BASE)).toMatchObject({
    currentStepId: 'fry',
    checkedUses: [],
    sessionChanges: [without('cut')],
  })
})

test('refuses a batch size that doesn’t match the servings, and ignores the dish’s weight if the recipe was changed while cooking', () => {
  const recipeVersion = recipeCookingVersion({ ...started, batchScale: 2 })
  const finishedWeight = { grams: 900, batchScale: 2, recipeVersion }
  const eight = { ...selection, cookingServings: 8, batchScale: 2, finishedWeight }
  expect(changeRecipeCookBatch(started, BASE, eight)).toMatchObject({
    batchScale: 2,
    finishedWeight,
  })
  const changed = changeRecipeCook(started, BASE, without('cut'))
  expect(changeRecipeCookBatch(changed, BASE, eight).finishedWeight).toBeNull()
  for (const off of [
    { ...eight, batchScale: 2.0001 },
    { ...eight, cookingServings: 7 },
  ]) {
    expect(() => changeRecipeCookBatch(started, BASE, off)).toThrow('do not agree')
  }
})

test('keeps the first finishing time of a cooking session and refuses further changes', () => {
  const made = { sessionId: 'cook', note: null }
  const first = finishRecipeCook(started, { ...made, occurredAt: '2026-03-01T10:00:00Z' })
  const second = finishRecipeCook(first.session, { ...made, occurredAt: '2026-03-02T10:00:00Z' })
  expect(second.occurrence).toMatchObject({
    sessionId: 'cook',
    occurredAt: '2026-03-01T10:00:00Z',
    cookingServings: 4,
  })
  const { session } = first
  for (const change of [
    () => changeRecipeCook(session, BASE, without('cut')),
    () => restartRecipeCook(session, BASE),
    () => changeRecipeCookBatch(session, BASE, selection),
  ]) {
    expect(change).toThrow()
  }
})

test('refuses an invalid finishing time', () => {
  const finish = { sessionId: 'cook', note: null, occurredAt: 'today' }
  expect(() => finishRecipeCook(started, finish)).toThrow()
})
