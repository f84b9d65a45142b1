import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/recipes/shoppingList'
import {
  openTestRecipes,
  REFUSED,
  SELECTION_ID,
  SHOWN,
  SOUP,
  type TestRecipes,
  VERSION,
  VERSION_ID,
} from '@fendles/client/recipes/testRecipeReader'
import { changeShoppingList } from '@fendles/client/writes/shopping/changeShoppingList'
import { newId } from '@fendles/core/ids/recordId'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'
import { RecipeReviewNeededError } from '@fendles/core/recipes/records/recipeRuleError'
import {
  testAmount,
  testChange,
  testFood,
  testIngredient,
} from '@fendles/core/recipes/records/testRecords'
import { isShown, type ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { Sql } from '@fendles/core/schema/sql'
import { planAddRecipe } from '@fendles/core/shopping/recipesOnList'
import { recipeToBuy } from '@fendles/core/shopping/recipeToBuy'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { editedRecipe } from './editedRecipe'
import { addRow, type EditForm, removeRow, SECTIONS, type Section, typeInRow } from './editForm'
import { saveEdit } from './saveEdit'

const LOCALE = 'en-GB'

let recipes: TestRecipes
beforeEach(async () => {
  recipes = await openTestRecipes()
})
afterEach(() => recipes.db.close())

async function openForm() {
  const { db, reader } = recipes
  const [thing] = await db.getAll<{ name: string }>(Sql`SELECT name FROM entities`)
  const recipe = { thingId: SOUP, name: thing?.name ?? '' }
  const draft = await reader.draft(SOUP)
  const options = { locale: LOCALE, units: 'metric' } as const
  const opened = { name: recipe.name, draft, ...options }
  const edited = editedRecipe(await reader.view(SOUP), opened)
  const save = (form: EditForm) =>
    saveEdit(recipes, reader, { recipe, edited, form, locale: LOCALE })
  return { ...edited, save }
}

function addIngredient({ form, save }: Awaited<ReturnType<typeof openForm>>, text: string) {
  const longer = addRow(form, 'ingredients')
  const key = longer.ingredients.at(-1)?.key ?? ''
  return save(typeInRow(longer, 'ingredients', { key, field: 'name', text }))
}

const withAmount = (form: EditForm, key: string, text: string) =>
  typeInRow(form, 'ingredients', { key, field: 'amount', text })

const amounts = (form: EditForm) => form.ingredients.map(({ typed }) => typed.amount)

const oneLitre = testIngredient('milk', 'milk', testAmount('1 l', 1, 'l'))
const theirs = testChange({ type: 'ingredient', id: 'milk', value: oneLitre }, VERSION_ID)

test('keeps changes from other devices, except in fields that were edited in the form', async () => {
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  const [first, second] = [await openForm(), await openForm()]
  await recipes.download({ [newId()]: theirs })
  await first.save(withAmount({ ...first.form, title: 'Cold soup' }, 'flour', '300 g'))
  expect(await openForm()).toMatchObject({ form: { title: 'Cold soup' } })
  expect(amounts((await openForm()).form)).toEqual(['300 g', '1 l'])
  await second.save(withAmount(second.form, 'milk', '2 l'))
  expect(amounts((await openForm()).form)).toEqual(['300 g', '2 l'])
})

test('an edited line keeps changes from other devices in its other fields', async () => {
  const salt = testIngredient('salt', 'salt', testAmount('5 g', 5, 'g'))
  const pan = { id: 'pan', text: 'pan', origin: 'source', size: null }
  const [mix, boil] = VERSION.steps
  const version = {
    ...VERSION,
    ingredients: [...VERSION.ingredients, salt],
    equipment: [pan],
    steps: [mix, boil, { ...mix, id: 'knead' }],
  }
  await recipes.download({ [VERSION_ID]: version, [SELECTION_ID]: SHOWN })
  const [here, elsewhere] = [await openForm(), await openForm()]
  const typeAll = (form: EditForm, edits: [Section, string, string, string][]) =>
    edits.reduce(
      (typed, [section, key, field, text]) => typeInRow(typed, section, { key, field, text }),
      form,
    )
  await elsewhere.save(
    typeAll(removeRow(elsewhere.form, 'steps', 'knead'), [
      ['ingredients', 'milk', 'amount', '1 l'],
      ['ingredients', 'salt', 'name', 'sea salt'],
      ['equipment', 'pan', 'size', '26 cm'],
      ['steps', 'mix', 'text', 'Mix well.'],
      ['steps', 'boil', 'text', 'Boil gently.'],
    ]),
  )
  const edited = typeAll(here.form, [
    ['ingredients', 'milk', 'name', 'oat milk'],
    ['ingredients', 'salt', 'amount', '7 g'],
    ['equipment', 'pan', 'name', 'pot'],
    ['steps', 'boil', 'minutes', '5'],
  ])
  // Removing the flour also changes the steps that use it, `mix` and `knead`. The other device has
  // rewritten `mix` and deleted `knead`.
  await here.save(removeRow(edited, 'ingredients', 'flour'))
  const { form } = await openForm()
  const rows = SECTIONS.flatMap((section) => form[section].map(({ typed }) => typed))
  expect(rows).toMatchObject([
    { amount: '1 l', name: 'oat milk' },
    { amount: '7 g', name: 'sea salt' },
    { name: 'pot', size: '26 cm' },
    { text: 'Mix well.' },
    { text: 'Boil gently.', minutes: '5' },
  ])
})

test('applies an edit to a new version that arrived while the form was open', async () => {
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  const { form, save } = await openForm()
  const newVersionId = newId()
  await recipes.download({ [newVersionId]: { ...VERSION, title: 'Read again' } })
  await recipes.write((ctx) =>
    ctx.bulk(async () => {
      const content = JSON.stringify({ ...SHOWN, sourceRevisionId: newVersionId })
      await ctx.tx.execute(Sql`UPDATE recipe_records SET content = ? WHERE id = ?`, [
        content,
        SELECTION_ID,
      ])
    }),
  )
  await save(withAmount(form, 'flour', '300 g'))
  const shown = await recipes.reader.view(SOUP)
  expect(shown).toMatchObject({
    id: newVersionId,
    recipe: { ingredients: [{ amount: { value: 300 } }, {}] },
  })
})

test('an added ingredient stays in its place when it is corrected later', async () => {
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  const add = async (text: string) => {
    const { form, save } = await openForm()
    const longer = addRow(form, 'ingredients')
    const key = longer.ingredients.at(-1)?.key ?? ''
    await save(typeInRow(longer, 'ingredients', { key, field: 'name', text }))
    return key
  }
  const salt = await add('salt')
  await add('pepper')
  const { form, save } = await openForm()
  await save(withAmount(form, salt, '2 g'))
  const { ingredients } = (await openForm()).form
  expect(ingredients.map(({ typed }) => typed.name)).toEqual(['flour', 'milk', 'salt', 'pepper'])
})

test('an ingredient keeps the packaged food chosen for it when its amount changes', async () => {
  const amount = testAmount('1 cup', 1, 'cup')
  const ingredients = [testIngredient('flour', 'flour (125 g)', amount)]
  const of = { sourceRevisionId: VERSION_ID, ingredientId: 'flour', amount }
  const nutrients = { calories: 350, protein: 10, carbs: 70, fat: 1 }
  const food = { type: 'package', label: 'Flour', servingGrams: 100, ...nutrients } as const
  await recipes.download({
    [VERSION_ID]: { ...VERSION, ingredients },
    [SELECTION_ID]: SHOWN,
    [newId()]: testFood({ ...of, food }),
  })
  const { form, save } = await openForm()
  await save(withAmount(form, 'flour', '200 g'))
  const shown = await recipes.reader.view(SOUP)
  if (shown.status !== 'ready') return expect.unreachable()
  expect(nutritionOf(shown)).toMatchObject({ batch: { calories: 700 } })
})

test('updates the shopping list when a recipe is edited', async () => {
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  const { form, save } = await openForm()
  const shown = await recipes.reader.view(SOUP)
  if (!isShown(shown)) return expect.unreachable()
  const recipe = recipeToBuy(shown)
  await recipes.write(changeShoppingList, (context) =>
    planAddRecipe({ recipe, servings: null, scale: 1, ingredientIds: new Set(['flour']) }, context),
  )
  await save(withAmount(form, 'flour', '300 g'))
  const { sources } = shoppingListOf(await readOnce(recipes.db, shoppingListRead()))
  expect(sources).toMatchObject([{ ingredientKey: 'flour', amount: { value: 300 } }])
})

test('reopening the form restores an edit that couldn’t be saved because an earlier one was refused', async () => {
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  const before = await openForm()
  await before.save(withAmount(before.form, 'milk', '2 cups'))
  await recipes.upload(REFUSED)
  const { form, save } = await openForm()
  await expect(save(withAmount(form, 'flour', '300 g'))).rejects.toThrow(RecipeReviewNeededError)
  expect(amounts((await openForm()).form)).toEqual(['300 g', '1 cup'])
})

async function putOlderRecipeOnShoppingList(attributes: object) {
  await recipes.db.execute(Sql`UPDATE entities SET attributes = ?`, [JSON.stringify(attributes)])
  const shown = await recipes.reader.view(SOUP)
  if (!isShown(shown)) return expect.unreachable()
  const recipe = recipeToBuy(shown)
  const ingredientIds = new Set(recipe.ingredients.map(({ id }) => id))
  await recipes.write(changeShoppingList, (context) =>
    planAddRecipe({ recipe, servings: 4, scale: 1, ingredientIds }, context),
  )
}

const toBuy = async () => {
  const { sources } = shoppingListOf(await readOnce(recipes.db, shoppingListRead()))
  return sources.map(({ originalText, amount }) => [originalText, amount?.value ?? null])
}

test('saves edits to a recipe without versions, and updates the shopping list', async () => {
  const flour = { text: '2 cups flour, sifted', qty: 2, unit: 'cups' }
  await putOlderRecipeOnShoppingList({
    ingredients: ['salt (optional)', flour, '2–3 leeks, sliced'],
    servings: 4,
  })
  const { form, save } = await openForm()
  const [, cups, leeks] = form.ingredients.map(({ key }) => key)
  const renamed = typeInRow(form, 'ingredients', {
    key: leeks ?? '',
    field: 'name',
    text: 'onions',
  })
  await save(withAmount({ ...renamed, servings: 6 }, cups ?? '', '3 cups'))
  const { recipe } = (await recipes.reader.view(SOUP)) as ShownRecipe
  expect(recipe).toMatchObject({
    yield: 6,
    ingredients: [
      { text: 'salt (optional)' },
      { text: 'flour, sifted', amount: { value: 3, unit: 'cup' } },
      { text: '2–3 onions, sliced' },
    ],
  })
  expect(await toBuy()).toEqual([
    ['salt', null],
    ['flour, sifted', 3],
    ['onions, sliced', 2],
  ])
})

test('applies an edit to a recipe’s first version that arrived while the form was open', async () => {
  await putOlderRecipeOnShoppingList({
    ingredients: [{ text: 'cod', qty: 600, unit: 'g' }, 'salt'],
    servings: 4,
  })
  const { form, save } = await openForm()
  const [cod = '', salt = ''] = form.ingredients.map(({ key }) => key)
  const ingredients = [
    testIngredient(cod, 'cod', testAmount('600 g', 600, 'g')),
    testIngredient(salt, 'salt', testAmount('', null)),
  ]
  await recipes.download({ [VERSION_ID]: { ...VERSION, ingredients }, [SELECTION_ID]: SHOWN })
  await save(withAmount(form, cod, '700 g'))
  expect(await recipes.reader.view(SOUP)).toMatchObject({
    recipe: { ingredients: [{ amount: { value: 700 } }, { text: 'salt' }] },
    personalChanges: { length: 1 },
  })
  expect(await toBuy()).toEqual([
    ['cod', 700],
    ['salt', null],
  ])
})

test('two forms that were opened on the same empty recipe both keep what was typed', async () => {
  const [here, elsewhere] = [await openForm(), await openForm()]
  await addIngredient(elsewhere, 'cod')
  await addIngredient(here, 'salt')
  const { form } = await openForm()
  expect(form.ingredients.map(({ typed }) => typed.name).sort()).toEqual(['cod', 'salt'])
})

test('saves what was typed even if the recipe has become unreadable in the meantime', async () => {
  const opened = await openForm()
  await recipes.db.execute(Sql`UPDATE entities SET attributes = '{"servings":"4"}'`)
  await addIngredient(opened, 'cod')
  const { recipe } = (await recipes.reader.view(SOUP)) as ShownRecipe
  expect(recipe.ingredients).toMatchObject([{ text: 'cod' }])
})

test('saves what the person types into an empty recipe', async () => {
  const { form, save } = await openForm()
  const steps = [
    {
      key: 'a',
      id: 'a',
      base: null,
      initial: { text: '', minutes: '' },
      typed: { text: 'Boil.', minutes: '' },
    },
  ]
  await save({ ...form, servings: 2, steps })
  expect(await recipes.reader.view(SOUP)).toMatchObject({
    recipe: { yield: 2, steps: [{ text: 'Boil.' }] },
  })
})
