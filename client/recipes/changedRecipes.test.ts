import { newId } from '@fendles/core/ids/recordId'
import type { DraftChange } from '@fendles/core/recipes/reader/drafts'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'
import { RecipeReviewNeededError } from '@fendles/core/recipes/records/recipeRuleError'
import type {
  ChangeTarget,
  RecipeRecordContent,
} from '@fendles/core/recipes/records/recordContents'
import { testChange, testFood, testIngredient } from '@fendles/core/recipes/records/testRecords'
import { carryNoticeFor } from '@fendles/core/recipes/service/carryNotice'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { countUnsent } from '../library/unsentWork'
import {
  openTestRecipes,
  REFUSED,
  SELECTION_ID,
  SHOWN,
  SOUP,
  type TestRecipes,
  VERSION,
  VERSION_ID,
} from './testRecipeReader'

let recipes: TestRecipes
beforeEach(async () => {
  recipes = await openTestRecipes()
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
})
afterEach(() => recipes.db.close())

const ready = async () => {
  const view = await recipes.reader.view(SOUP)
  if (view.status !== 'ready') throw new Error(view.status)
  return view
}
/** Replaces the flour with leeks. */
const leeks = { type: 'ingredient', id: 'flour', value: testIngredient('flour', 'leeks') } as const
const newChange = (target: ChangeTarget): DraftChange => ({
  id: newId(),
  expectedRevision: 0,
  op: 'upsert',
  content: testChange(target, VERSION_ID),
})
const edit = (...changes: DraftChange[]) =>
  recipes.reader.commitDraft(SOUP, { sourceRevisionId: VERSION_ID, changes })

test('saves an edit as one operation, and adjusts the selected servings', async () => {
  await edit(newChange(leeks), newChange({ type: 'yield', value: 0.5 }))
  const { recipe, selection } = await ready()
  expect(recipe).toMatchObject({ yield: 0.5, ingredients: [{ text: 'leeks' }, { text: 'milk' }] })
  const portion = { kind: 'servings', amount: 0.5 }
  expect(selection).toMatchObject({ cookingServings: 0.5, batchScale: 1, portion })
  expect(await countUnsent(recipes.db)).toMatchObject({ total: 1, sendable: 1 })
  expect(await recipes.reader.draft(SOUP)).toBeNull()
})

test('keeps a draft of an edit that fails to save, until it is saved or discarded', async () => {
  const { reader, upload, db } = recipes
  await edit(newChange(leeks))
  await upload(REFUSED)
  const change = newChange({ type: 'yield', value: 6 })
  await expect(edit(change)).rejects.toThrow('Review the recipe changes before continuing.')
  expect(await reader.draft(SOUP)).toMatchObject({
    sourceRevisionId: VERSION_ID,
    changes: [{ content: change.content }],
  })
  expect(await countUnsent(db)).toMatchObject({ recipeConflicts: 1, recipeDrafts: 1, total: 2 })

  await db.execute(Sql`DELETE FROM refused_writes`)
  await edit(change)
  expect(await countUnsent(db)).toMatchObject({ recipeDrafts: 0 })
  await upload(REFUSED)
  await expect(edit(change)).rejects.toThrow(RecipeReviewNeededError)
  await reader.cancelDraft(SOUP)
  expect(await countUnsent(db)).toMatchObject({ recipeDrafts: 0 })
})

test('an edit replaces earlier changes to the same line, and applies to the version selected when saving', async () => {
  const { reader, download } = recipes
  const other = newId()
  await edit(newChange(leeks))
  const oil = testIngredient('milk', 'oil')
  await edit(newChange({ type: 'ingredient', id: 'milk', value: oil }))
  const chives = testIngredient('flour', 'chives')
  await edit(newChange({ type: 'ingredient', id: 'flour', value: chives }))
  const { recipe, personalChanges } = await ready()
  expect(recipe.ingredients).toMatchObject([{ text: 'chives' }, { text: 'oil' }])
  expect(personalChanges).toHaveLength(2)

  await edit({ ...newChange(leeks), op: 'delete' })
  expect((await ready()).recipe.ingredients).toMatchObject([{ text: 'flour' }, { text: 'oil' }])
  await edit({ ...newChange(leeks), op: 'delete' })
  expect((await ready()).personalChanges).toHaveLength(1)

  await download({ [other]: { ...VERSION, ingredients: [oil] } })
  const begun = { sourceRevisionId: VERSION_ID, changes: [newChange(leeks)] }
  await recipes.store.setLocal(['draft', SOUP], JSON.stringify(begun))
  await reader.goBackToEarlierReading(SOUP, other)
  expect(await reader.draft(SOUP)).toMatchObject({ sourceRevisionId: other })
  await reader.commitDraft(SOUP, begun)
  expect(await ready()).toMatchObject({
    id: other,
    recipe: { ingredients: [{ text: 'oil' }, { text: 'leeks' }] },
  })
})

test('selecting another version also sets the servings to the number it makes', async () => {
  const { reader } = recipes
  const [half, unknown] = [newId(), newId()]
  await recipes.download({
    [half]: { ...VERSION, yield: 0.5 },
    [unknown]: { ...VERSION, yield: null },
  })
  const { context: expected, selectedId, versions } = await reader.compareVersions(SOUP)
  expect([selectedId, versions.length]).toEqual([VERSION_ID, 3])
  await reader.selectVersion(SOUP, { expected, sourceRevisionId: half })
  const portion = { kind: 'servings', amount: 0.5 }
  expect((await ready()).selection).toMatchObject({ cookingServings: 0.5, portion })

  const choose = (sourceRevisionId: string) =>
    reader.selectVersion(SOUP, { expected, sourceRevisionId })
  await expect(choose(unknown)).rejects.toThrow('Compare the versions again.')
  await reader.goBackToEarlierReading(SOUP, unknown)
  expect(await ready()).toMatchObject({
    id: unknown,
    selectionRow: { id: SELECTION_ID, revision: 3 },
    selection: { cookingServings: null, portion: null },
  })
  await expect(reader.goBackToEarlierReading(SOUP, newId())).rejects.toThrow('no longer saved')
})

const weight = { grams: 900, batchScale: 1, recipeVersion: 'other' }
test.each([
  ['saves twice the servings', { cookingServings: 8, batchScale: 2 }, null],
  ['saves an eighth of the recipe', { cookingServings: 0.5, batchScale: 0.125 }, null],
  [
    'refuses a scale that doesn’t match the servings',
    { cookingServings: 8, batchScale: 2.0001 },
    'do not agree',
  ],
  [
    'refuses a portion larger than the batch',
    { portion: { kind: 'servings', amount: 5 } },
    'larger than the available',
  ],
  [
    'refuses a portion of a batch of unknown size',
    { cookingServings: null, portion: { kind: 'servings', amount: 1 } },
    'larger than the available',
  ],
  ['drops a weight that was measured before the recipe changed', { finishedWeight: weight }, null],
] as const)('%s', async (_what, chosen, problem) => {
  const { original: base, personalChanges, selectionRow } = await ready()
  const selection = { ...SHOWN, ...chosen }
  const expectedSelection = selectionRow
  const choose = () =>
    recipes.reader.updateSelection(SOUP, { base, personalChanges, selection, expectedSelection })
  if (problem) return expect(choose()).rejects.toThrow(problem)
  await choose()
  expect((await ready()).selection).toEqual({ ...selection, finishedWeight: null })
  await expect(choose()).rejects.toThrow('The selected batch or portion changed.')
})

const carryOver = (
  changeId: string,
  onto: string,
  outcome: 'carried' | 'not_carried' = 'not_carried',
): RecipeRecordContent => ({
  kind: 'carry_over',
  fromVersionId: VERSION_ID,
  toVersionId: onto,
  status: 'done',
  seenAt: null,
  entries: [{ changeId, outcome, answer: null }],
})

test('a change that doesn’t fit a new version of the recipe can be dropped, or applied to another line', async () => {
  const { reader } = recipes
  const [flour, milk, next] = [
    newChange(leeks),
    newChange({ type: 'ingredient', id: 'milk', value: null }),
    newId(),
  ]
  await edit(flour, milk)
  await recipes.download({
    [next]: {
      ...VERSION,
      ingredients: [testIngredient('flour', 'rye flour'), testIngredient('oil', 'oil')],
    },
    [newId()]: carryOver(flour.id, next),
    [newId()]: carryOver(milk.id, next),
  })
  const answer = (changeId: string, answer: 'let_go' | 'added', targetId?: string) =>
    reader.answerCarryChange(SOUP, { changeId, answer, targetId })
  await expect(answer(flour.id, 'let_go')).rejects.toThrow('is not the one shown')
  expect(await reader.markCarryOverSeen(SOUP)).toBeNull()
  await reader.goBackToEarlierReading(SOUP, next)
  expect(await reader.markCarryOverSeen(SOUP)).toEqual(expect.any(String))
  expect(await reader.markCarryOverSeen(SOUP)).toBeNull()

  await expect(answer(milk.id, 'added')).rejects.toThrow('That line is not in the new reading.')
  await answer(milk.id, 'added', 'oil')
  await expect(answer(milk.id, 'let_go')).rejects.toThrow('already answered')
  await answer(flour.id, 'let_go')
  expect((await ready()).recipe.ingredients).toMatchObject([{ text: 'rye flour' }])
})

test('after a change was dropped, the page doesn’t say that all changes were kept', async () => {
  const { reader } = recipes
  const [kept, dropped, next] = [newId(), newId(), newId()]
  await recipes.download({
    [next]: VERSION,
    [newId()]: carryOver(kept, next, 'carried'),
    [newId()]: carryOver(dropped, next),
  })
  await reader.goBackToEarlierReading(SOUP, next)
  const notice = async () => {
    const { records } = (await ready()).state
    return carryNoticeFor({ records, shownVersionId: next, otherVersionId: null })?.kind
  }
  expect(await notice()).toBe('carried_some')
  await reader.answerCarryChange(SOUP, { changeId: dropped, answer: 'let_go' })
  expect(await notice()).toBeUndefined()
})

const foodOf = (label: string) => ({
  type: 'package' as const,
  label,
  servingGrams: 100,
  calories: 350,
  protein: 10,
  carbs: 70,
  fat: 1,
})

test('refuses facts about an ingredient that has changed since the person saw it', async () => {
  const { reader } = recipes
  const { original } = await ready()
  const [flour, milk] = original.ingredients
  if (!flour || !milk) return expect.unreachable()
  const seen = { sourceRevisionId: VERSION_ID, personalChanges: [] }
  const cups = (ingredient: typeof milk, convention: 'us' | 'metric') =>
    reader.setIngredientVolumeConvention(SOUP, { ...seen, ingredient, convention })
  await cups(milk, 'metric')
  await expect(cups(milk, 'us')).rejects.toThrow('The ingredient changed.')
  const { recipe, personalChanges } = await ready()
  expect(recipe.ingredients[1]?.amount.volumeConvention).toBe('metric')

  const target = { sourceRevisionId: VERSION_ID, personalChanges }
  const changed = { ...target, ingredient: { ...flour, text: 'rye flour' }, food: foodOf('Rye') }
  await expect(reader.saveIngredientFood(SOUP, changed)).rejects.toThrow('The ingredient changed.')
})

test('refuses a choice between US and metric cups for an ingredient measured in grams', async () => {
  const { original, personalChanges } = await ready()
  const [flour] = original.ingredients
  if (!flour) return expect.unreachable()
  const choosing = recipes.reader.setIngredientVolumeConvention(SOUP, {
    sourceRevisionId: VERSION_ID,
    personalChanges,
    ingredient: flour,
    convention: 'us',
  })
  await expect(choosing).rejects.toThrow('Choose a standard for a cup or spoon.')
})

test('if two devices chose different packaged foods for an ingredient, neither counts until the person chooses again', async () => {
  const { original, personalChanges } = await ready()
  const [flour] = original.ingredients
  if (!flour) return expect.unreachable()
  const target = { sourceRevisionId: VERSION_ID, personalChanges }
  const chosen = { ...target, ingredientId: 'flour', amount: flour.amount }
  await recipes.download({
    [newId()]: testFood({ ...chosen, food: foodOf('Phone') }),
    [newId()]: testFood({ ...chosen, food: foodOf('Tablet') }),
  })
  const withoutFood = expect.objectContaining({ ingredientId: 'flour', why: 'no_food' })
  expect(nutritionOf(await ready()).leftOut).toContainEqual(withoutFood)
  await recipes.reader.saveIngredientFood(SOUP, {
    ...target,
    ingredient: flour,
    food: foodOf('Mine'),
  })
  expect(nutritionOf(await ready()).leftOut).not.toContainEqual(withoutFood)
})

test('calories follow the latest weight of an ingredient, even after another ingredient is corrected', async () => {
  const { reader } = recipes
  const { original, personalChanges } = await ready()
  const [flour, milk] = original.ingredients
  if (!flour || !milk) return expect.unreachable()
  const target = { sourceRevisionId: VERSION_ID, personalChanges, ingredient: flour }
  await reader.saveIngredientFood(SOUP, { ...target, food: foodOf('Mine') })
  const weigh = (grams: number, batchScale: number) =>
    reader.saveIngredientWeight(SOUP, { ...target, grams, batchScale })
  await weigh(100, 1)
  // 400 g for twice the recipe, so 200 g for the recipe itself.
  await weigh(400, 2)
  expect(nutritionOf(await ready())).toMatchObject({ batch: { calories: 700 } })
  const milkCups = { ...target, ingredient: milk, convention: 'us' } as const
  await reader.setIngredientVolumeConvention(SOUP, milkCups)
  expect(nutritionOf(await ready())).toMatchObject({ batch: { calories: 700 } })
})

test('an uncertain detail still needs checking if two devices confirmed it at the same time', async () => {
  const { reader } = recipes
  const doubt = { sourceRevisionId: VERSION_ID, field: 'yield', reason: 'Guessed.' }
  const answer = { kind: 'issue_acknowledgment', ...doubt, acknowledged: true } as const
  const say = (acknowledged: boolean, expected: { id: string; revision: number } | null) =>
    reader.setIssueAcknowledged(SOUP, { ...doubt, acknowledged, expected })
  expect((await ready()).reviewNeeded).toBe(true)
  await recipes.download({ [newId()]: answer, [newId()]: answer })
  expect((await ready()).issues).toMatchObject([{ acknowledged: false, acknowledgment: null }])
  await say(true, null)
  const { issues, reviewNeeded } = await ready()
  expect([issues[0]?.acknowledged, reviewNeeded]).toEqual([true, false])
  await expect(say(false, null)).rejects.toThrow('This issue changed.')
  await say(false, issues[0]?.acknowledgment ?? null)
  expect((await ready()).reviewNeeded).toBe(true)
})
