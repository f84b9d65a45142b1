import { typedAmount, typedSeconds } from '@fendles/app/parts/recipes/typedAmount'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import type { SavedChange } from '@fendles/core/recipes/records/recordContents'
import {
  testAmount,
  testIngredient,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import {
  type AnyRow,
  activeRows,
  addRow,
  type EditForm,
  formFromRecipe,
  moveRow,
  removeRow,
  restoreOriginal,
  SECTIONS,
  typeInRow,
} from './editForm'
import { applyFormChanges, serializeFormChanges } from './formChanges'
import { ingredientLineOf, isWholeIngredient } from './formLines'
import { validateForm } from './formProblems'
import { withOlderFields } from './olderFields'
import { planDraftChanges, type SeenVersion } from './planDraftChanges'

const LOCALE = 'en-GB'

const flour = testIngredient('flour', '200 g flour', testAmount('200 g', 200, 'g'))
const salt = testIngredient('salt', 'salt', testAmount('to taste', null), { preparation: 'fine' })
const original = testVersion({
  ingredients: [flour, testIngredient('eggs', 'eggs', testAmount('2', 2)), salt],
  equipment: [
    { id: 'pan', text: 'Pan', origin: 'source', size: '26 cm' },
    { id: 'whisk', text: 'Whisk', origin: 'suggested', size: null },
  ],
  steps: [
    testStep('mix', 'Mix flour and eggs.', {
      ingredientUses: [{ id: 'use', ingredientId: 'flour', amount: flour.amount }],
      equipmentIds: ['pan'],
    }),
    testStep('bake', 'Bake.', { durationSeconds: 1000 }),
  ],
})

function recipeWith(personalChanges: SavedChange[]) {
  const version = { id: 'version', original, personalChanges }
  const recipe = composeRecipe(
    original,
    personalChanges.map(({ content }) => content),
  )
  return { version, recipe, form: formFromRecipe(recipe, LOCALE) }
}

const planFor = (version: SeenVersion, form: EditForm) =>
  planDraftChanges({ version, newestChanges: version.personalChanges, form, locale: LOCALE })

function save(form: EditForm, before: SavedChange[] = []) {
  const plan = planFor(recipeWith(before).version, form)
  const planned = new Set(plan.map(({ id }) => id))
  const after = plan.flatMap(({ id, op, expectedRevision, content }) =>
    op === 'upsert' ? { id, revision: expectedRevision + 1, content } : [],
  )
  // Updated records keep their position.
  const kept = before.flatMap((change) =>
    planned.has(change.id) ? after.filter(({ id }) => id === change.id) : change,
  )
  return { plan, saved: [...kept, ...after.filter(({ id }) => !before.some((b) => b.id === id))] }
}

function typedTexts({ servings, ...form }: EditForm) {
  const rows = SECTIONS.map((section) => activeRows<AnyRow>(form[section]).map((row) => row.typed))
  return { servings, rows }
}

const anyEdit = fc.record({
  does: fc.constantFrom('type', 'type', 'type', 'add', 'remove', 'move', 'servings', 'restore'),
  section: fc.constantFrom(...SECTIONS),
  nth: fc.nat(3),
  to: fc.nat(3),
})

const TYPED: Record<string, string> = {
  amount: '3 cups',
  name: 'butter',
  preparation: 'melted',
  size: '30 cm',
  text: 'Stir.',
  minutes: '12',
}

type Edit = { does: string; section: (typeof SECTIONS)[number]; nth: number; to: number }

function edited(form: EditForm, edits: readonly Edit[]): EditForm {
  let result = form
  for (const edit of edits) result = editedOnce(result, edit)
  return result
}

function editedOnce(form: EditForm, { does, section, nth, to }: Edit): EditForm {
  const rows: readonly AnyRow[] = form[section]
  const row = rows[nth % Math.max(1, rows.length)]
  if (does === 'servings') return { ...form, servings: nth + 1 }
  if (does === 'restore') return restoreOriginal(form, original, LOCALE)
  if (does === 'add' || !row) {
    let added = addRow(form, section)
    const { key, typed } = added[section].at(-1) ?? expect.unreachable()
    for (const field of Object.keys(typed)) {
      added = typeInRow(added, section, { key, field, text: TYPED[field] ?? '' })
    }
    return added
  }
  if (does === 'remove') return removeRow(form, section, row.key)
  if (does === 'move') return moveRow(form, section, row.key, to)
  const fields = Object.keys(row.typed)
  const field = fields[to % fields.length] ?? ''
  return typeInRow(form, section, { key: row.key, field, text: TYPED[field] ?? '' })
}

test('saving any edit produces the recipe shown in the form', async () => {
  const manyEdits = fc.array(anyEdit, { maxLength: 8 })
  await fc.assert(
    fc.property(manyEdits, manyEdits, (first, second) => {
      const once = edited(recipeWith([]).form, first)
      const { saved } = save(once)
      expect(typedTexts(recipeWith(saved).form)).toEqual(typedTexts(once))
      const twice = edited(recipeWith(saved).form, second)
      const secondSave = save(twice, saved)
      expect(typedTexts(recipeWith(secondSave.saved).form)).toEqual(typedTexts(twice))
      expect(save(recipeWith(secondSave.saved).form, secondSave.saved).plan).toEqual([])
      // Restoring the original must delete every saved change. Otherwise, the old text could stay
      // when the recipe's source changes.
      expect(save(restoreOriginal(twice, original, LOCALE), secondSave.saved).saved).toEqual([])
    }),
    { seed: 1, numRuns: 300 },
  )
})

test('restores unsaved text in the form after the app was closed', async () => {
  const manyEdits = fc.array(anyEdit, { maxLength: 8 })
  await fc.assert(
    fc.property(manyEdits, manyEdits, (before, edits) => {
      const { form: initialForm } = recipeWith(save(edited(recipeWith([]).form, before)).saved)
      const form = edited(initialForm, edits)
      expect(
        typedTexts(applyFormChanges(initialForm, serializeFormChanges(initialForm, form))),
      ).toEqual(typedTexts(form))
    }),
    { seed: 1, numRuns: 300 },
  )
  // Another device changed a field that the person didn't edit.
  const { form } = recipeWith([])
  const typeFlour = (before: EditForm, field: string, text: string) =>
    typeInRow(before, 'ingredients', { key: 'flour', field, text })
  const kept = serializeFormChanges(form, typeFlour(form, 'name', 'rye flour'))
  const next = applyFormChanges(typeFlour(form, 'amount', '300 g'), kept)
  expect(next.ingredients[0]?.typed).toMatchObject({ amount: '300 g', name: 'rye flour' })
  // The recipe’s page was read again and no longer lists the ingredient.
  const without = applyFormChanges(removeRow(form, 'ingredients', 'flour'), kept)
  expect(without.ingredients[0]?.typed).toEqual({
    ...form.ingredients[0]?.typed,
    name: 'rye flour',
  })
})

describe('a saved form', () => {
  const { form } = recipeWith([])
  const targetsOf = (changed: EditForm, before?: SavedChange[]) =>
    save(changed, before).plan.map(({ op, content: { target } }) => [
      op,
      target.type,
      'id' in target ? target.id : null,
    ])

  test('changes what the person changed, and nothing else', () => {
    expect(targetsOf(addRow(form, 'steps'))).toEqual([])
    expect(targetsOf({ ...form, servings: 6 })).toEqual([['upsert', 'yield', null]])
    const typed = typeInRow(form, 'ingredients', { key: 'eggs', field: 'amount', text: '3' })
    expect(targetsOf(typed)).toEqual([['upsert', 'ingredient', 'eggs']])
  })

  test('removes a deleted ingredient from its steps, and restores both together', () => {
    const without = removeRow(form, 'ingredients', 'flour')
    expect(targetsOf(without)).toEqual([
      ['upsert', 'ingredient', 'flour'],
      ['upsert', 'step', 'mix'],
    ])
    const { saved } = save(without)
    expect(recipeWith(saved).recipe.steps[0]?.ingredientUses).toEqual([])
    expect(save(restoreOriginal(without, original, LOCALE), saved).saved).toEqual([])
  })

  test('keeps unedited values exactly as they were', () => {
    const [row] = form.ingredients
    const typed = typeInRow(form, 'ingredients', { key: 'flour', field: 'preparation', text: 'x' })
    expect(row && ingredientLineOf(row, LOCALE)).toEqual(flour)
    expect(save(typed).plan[0]?.content.target).toMatchObject({
      value: { amount: flour.amount, text: flour.text, preparation: 'x' },
    })
    // The form shows 1000 seconds as 16.67 minutes, which must not be saved unless edited.
    const words = typeInRow(form, 'steps', { key: 'bake', field: 'text', text: 'Bake well.' })
    expect(save(words).plan[0]?.content.target).toMatchObject({ value: { durationSeconds: 1000 } })
  })

  test('changes only the edited fields of a recipe without versions', () => {
    const attributes = { kind: 'recipe', cuisine: 'French', servings: 4, steps: ['Old'] }
    const changed = { ...removeRow(removeRow(form, 'steps', 'mix'), 'steps', 'bake'), servings: 2 }
    const typed = typeInRow(changed, 'ingredients', {
      key: 'flour',
      field: 'amount',
      text: '1–2 kg',
    })
    const edited = { initialForm: form, form: typed, ingredients: [], locale: LOCALE }
    expect(withOlderFields(attributes, edited)).toEqual({
      kind: 'recipe',
      cuisine: 'French',
      servings: 2,
      ingredients: [
        { text: '1–2 kg flour' },
        { text: 'eggs', qty: 2 },
        { text: 'salt, fine, to taste' },
      ],
    })
  })
})

test.each([
  ['300 g flour', true],
  ['3 eggs', true],
  ['2 red onions', true],
  ['2 large', false],
  ['2 handfuls', false],
  ['2 Dosen', false],
])('knows whether “%s”, typed as an amount, already names the ingredient', (text, isWhole) => {
  const { ingredients } = addRow(formFromRecipe(original, LOCALE), 'ingredients')
  expect(ingredients.map((row) => isWholeIngredient(row, text)).at(-1)).toBe(isWhole)
})

test.each([
  ['', 'no amount', { value: null, text: '' }],
  ['to taste', 'words without a number', { value: null, text: 'to taste' }],
  ['a pinch', 'one pinch', { value: 1, unit: 'pinch' }],
  ['2 cups', 'two cups', { value: 2, unit: 'cup' }],
  ['1½kg', 'one and a half kilos', { value: 1.5, unit: 'kg' }],
  ['1-1/2 cups', 'one and a half cups', { value: 1.5, unit: 'cup' }],
  ['1,500 g', 'fifteen hundred grams', { value: 1500, unit: 'g' }],
  ['2-3', 'a range', { value: 2, upperValue: 3, unit: null }],
  ['2 tomatoes', 'two tomatoes', { value: 2, upperValue: null, unit: 'tomatoes' }],
])('reads the typed amount “%s” as %s', (typed, _meaning, amount) => {
  expect(typedAmount(typed, LOCALE)).toMatchObject({ status: 'ok', value: amount })
})

test.each(['3-2', '0 g', '1.5.2 g', '9999999999999 g'])(
  'refuses the typed amount “%s”',
  (typed) => {
    expect(typedAmount(typed, LOCALE).status).toBe('invalid')
  },
)

test('accepts a positive number or nothing as minutes, but no huge number', () => {
  const all = ['', '1.5', '0', 'ten', '99999999999'].map((typed) => typedSeconds(typed, LOCALE))
  const invalid = { status: 'invalid' }
  expect(all).toEqual([
    { status: 'ok', value: null },
    { status: 'ok', value: 90 },
    invalid,
    invalid,
    invalid,
  ])
})

test('shows problems at their fields, but never for text that wasn’t edited', () => {
  const empty = testVersion({
    ingredients: [testIngredient('odd', '')],
    steps: [testStep('x', '')],
  })
  const form = formFromRecipe(composeRecipe(empty, []), LOCALE)
  expect(validateForm(form, LOCALE)).toEqual([])
  const added = addRow(form, 'ingredients')
  const key = added.ingredients[1]?.key ?? ''
  const typed = typeInRow(added, 'ingredients', { key, field: 'preparation', text: 'chopped' })
  const wrong = typeInRow(typed, 'steps', { key: 'x', field: 'minutes', text: 'ten' })
  expect(validateForm({ ...wrong, title: ' ' }, LOCALE)).toMatchObject([
    { section: 'title' },
    { section: 'ingredients', key, field: 'name' },
    { section: 'steps', key: 'x', field: 'minutes' },
  ])
})

describe('a recipe with headings between its ingredients', () => {
  const line = (id: string, group: string) =>
    testIngredient(id, id, { ...testAmount('1 cup', 1, 'cup'), volumeConvention: 'us' }, { group })
  const pie = testVersion({
    ingredients: [line('flour', 'Crust'), line('butter', 'Crust'), line('cheese', 'Filling')],
    steps: [],
  })
  const form = formFromRecipe(composeRecipe(pie, []), LOCALE)
  const after = (changed: EditForm) => {
    const plan = planFor({ id: 'v', original: pie, personalChanges: [] }, changed)
    return composeRecipe(
      pie,
      plan.map(({ content }) => content),
    ).ingredients.map(({ text, group }) => `${group}: ${text}`)
  }

  test('puts a new or dragged ingredient under the heading above it', () => {
    const added = addRow(form, 'ingredients')
    const { key } = added.ingredients.at(-1) ?? expect.unreachable()
    const salt = typeInRow(added, 'ingredients', { key, field: 'name', text: 'salt' })
    const crust = ['Crust: flour', 'Crust: butter']
    expect(after(salt)).toEqual([...crust, 'Filling: cheese', 'Filling: salt'])
    const moved = moveRow(salt, 'ingredients', key, 1)
    expect(after(moved)).toEqual([
      'Crust: flour',
      'Crust: salt',
      'Crust: butter',
      'Filling: cheese',
    ])
    expect(after(moveRow(form, 'ingredients', 'flour', 2))).toEqual([
      'Crust: butter',
      'Filling: cheese',
      'Filling: flour',
    ])
  })

  test('uses the recipe’s cup size for a typed amount, even if the ingredient is typed into the same field', () => {
    const added = addRow(form, 'ingredients')
    const { key } = added.ingredients.at(-1) ?? expect.unreachable()
    const typed = typeInRow(added, 'ingredients', { key, field: 'amount', text: '2 cups milk' })
    expect(validateForm(typed, LOCALE)).toEqual([])
    const [change] = planFor({ id: 'v', original: pie, personalChanges: [] }, typed)
    expect(change?.content.target).toMatchObject({
      value: { text: 'milk', amount: { value: 2, unit: 'cup', volumeConvention: 'us' } },
    })
  })
})

test('uses the current amounts of the ingredients in an edited step', () => {
  const mix = testStep('mix', 'Mix.', {
    ingredientUses: [{ id: 'use', ingredientId: 'flour', amount: flour.amount }],
  })
  const version = testVersion({ ingredients: [flour], steps: [mix] })
  const recipe = composeRecipe(version, [])
  const form = formFromRecipe(recipe, LOCALE)
  const both = typeInRow(
    typeInRow(form, 'steps', { key: 'mix', field: 'text', text: 'Mix well.' }),
    'ingredients',
    { key: 'flour', field: 'amount', text: '500 g' },
  )
  const openedVersion = { id: 'v', original: version, personalChanges: [] }
  const changes = planFor(openedVersion, both).map(({ content }) => content)
  for (const order of [changes, changes.toReversed()]) {
    const [step] = composeRecipe(version, order).steps
    expect([step?.text, step?.ingredientUses?.[0]?.amount?.value]).toEqual(['Mix well.', 500])
  }
})

test('finds the ingredients in a step’s new text, and follows changes to their amounts', () => {
  const ingredients = ['leeks', 'butter', 'cream'].map((name) =>
    testIngredient(name, name, testAmount('100 g', 100, 'g')),
  )
  const [leeks, butter] = ingredients.map(({ id, amount }) => ({
    id: String(id),
    ingredientId: String(id),
    amount,
  }))
  const fry = testStep('fry', 'Fry the leeks in the butter.', {
    ingredientUses: leeks && butter && [leeks, butter],
  })
  const version = testVersion({ ingredients, steps: [fry] })
  const form = formFromRecipe(composeRecipe(version, []), LOCALE)
  const type = (edited: EditForm, key: string, field: string, text: string) =>
    typeInRow(edited, field === 'text' ? 'steps' : 'ingredients', { key, field, text })
  // Renames the leeks to onions, although the step's text still says leeks.
  const renamed = type(type(form, 'leeks', 'name', 'onions'), 'cream', 'amount', '300 g')
  const typed = type(renamed, 'fry', 'text', 'Fry the leeks, add the cream.')
  const openedVersion = { id: 'v', original: version, personalChanges: [] }
  const changes = planFor(openedVersion, typed).map(({ content }) => content)
  for (const order of [changes, changes.toReversed()]) {
    const [step] = composeRecipe(version, order).steps
    const uses = step?.ingredientUses?.map(({ ingredientId, amount }) => [
      ingredientId,
      amount?.value,
    ])
    expect(uses).toEqual([
      ['leeks', 100],
      ['cream', 300],
    ])
  }
})
