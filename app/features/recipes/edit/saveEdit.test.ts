import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/shoppingList'
import {
  CHOICE,
  openTestRecipes,
  READING,
  REFUSED,
  SHOWN,
  SOUP,
  type TestRecipes,
  VERSION,
} from '@fendles/client/recipes/testRecipeReader'
import { changeShoppingList } from '@fendles/client/writes/shopping/changeShoppingList'
import { newId } from '@fendles/core/ids/recordId'
import { RecipeReviewNeededError } from '@fendles/core/recipes/records/recipeRuleError'
import { testAmount, testChange, testIngredient } from '@fendles/core/recipes/records/testRecords'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { Sql } from '@fendles/core/schema/sql'
import { planAddRecipe } from '@fendles/core/shopping/recipesOnList'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { recipeToBuy } from '../shopping/recipeToBuy'
import { editedRecipe } from './editedRecipe'
import { type EditForm, typeInRow } from './editForm'
import { saveEdit } from './saveEdit'

const LOCALE = 'en-GB'

let recipes: TestRecipes
beforeEach(async () => {
  recipes = await openTestRecipes()
})
afterEach(() => recipes.db.close())

/** The form as it opens now, and what saves it. */
async function openForm() {
  const { db, reader } = recipes
  const [thing] = await db.getAll<{ name: string }>(Sql`SELECT name FROM entities`)
  const recipe = { thingId: SOUP, name: thing?.name ?? '' }
  const draft = await reader.draft(SOUP)
  const reading = { locale: LOCALE, units: 'metric' } as const
  const opened = { recipeId: SOUP, name: recipe.name, noteId: newId(), draft, ...reading }
  const edited = editedRecipe(await reader.view({ recipeId: SOUP }), opened)
  const save = (form: EditForm) =>
    saveEdit(recipes, reader, { recipe, edited, form, locale: LOCALE })
  return { ...edited, save }
}

const withAmount = (form: EditForm, key: string, text: string) =>
  typeInRow(form, 'ingredients', { key, field: 'amount', text })

const amounts = (form: EditForm) => form.ingredients.map(({ typed }) => typed.amount)

const oneLitre = testIngredient('milk', 'milk', testAmount('1 l', 1, 'l'))
const theirs = testChange({ type: 'ingredient', id: 'milk', value: oneLitre }, READING)

test('what others change while a form is open stays, unless the person changed the same', async () => {
  await recipes.download({ [READING]: VERSION, [CHOICE]: SHOWN })
  const [first, second] = [await openForm(), await openForm()]
  await recipes.download({ [newId()]: theirs })
  await first.save(withAmount({ ...first.form, title: 'Cold soup' }, 'flour', '300 g'))
  expect(await openForm()).toMatchObject({ form: { title: 'Cold soup' } })
  expect(amounts((await openForm()).form)).toEqual(['300 g', '1 l'])
  await second.save(withAmount(second.form, 'milk', '2 l'))
  expect(amounts((await openForm()).form)).toEqual(['300 g', '2 l'])
})

test('an edit lands in the version that was read meanwhile', async () => {
  await recipes.download({ [READING]: VERSION, [CHOICE]: SHOWN })
  const { form, save } = await openForm()
  const again = newId()
  await recipes.download({ [again]: { ...VERSION, title: 'Read again' } })
  await recipes.write((ctx) =>
    ctx.bulk(async () => {
      const content = JSON.stringify({ ...SHOWN, sourceRevisionId: again })
      await ctx.tx.execute(Sql`UPDATE recipe_records SET content = ? WHERE id = ?`, [
        content,
        CHOICE,
      ])
    }),
  )
  await save(withAmount(form, 'flour', '300 g'))
  const shown = await recipes.reader.view({ recipeId: SOUP })
  expect(shown).toMatchObject({
    id: again,
    recipe: { ingredients: [{ amount: { value: 300 } }, {}] },
  })
})

test('what is on the shopping list follows', async () => {
  await recipes.download({ [READING]: VERSION, [CHOICE]: SHOWN })
  const { form, save } = await openForm()
  const shown = await recipes.reader.view({ recipeId: SOUP })
  if (!isShown(shown)) return expect.unreachable()
  const recipe = recipeToBuy(shown, { thingId: SOUP, name: 'Soup' })
  await recipes.write(changeShoppingList, (context) =>
    planAddRecipe({ recipe, servings: null, scale: 1, wanted: new Set(['flour']) }, context),
  )
  await save(withAmount(form, 'flour', '300 g'))
  const { sources } = shoppingListOf(await readOnce(recipes.db, shoppingListRead()))
  expect(sources).toMatchObject([{ ingredientKey: 'flour', amount: { value: 300 } }])
})

test('an edit that can’t be saved is there when the form opens again', async () => {
  await recipes.download({ [READING]: VERSION, [CHOICE]: SHOWN })
  const before = await openForm()
  await before.save(withAmount(before.form, 'milk', '2 cups'))
  await recipes.upload(REFUSED)
  const { form, save } = await openForm()
  await expect(save(withAmount(form, 'flour', '300 g'))).rejects.toThrow(RecipeReviewNeededError)
  expect(amounts((await openForm()).form)).toEqual(['300 g', '1 cup'])
})

test('an older recipe gets its first version when it is edited', async () => {
  const attributes = {
    kind: 'recipe',
    ingredients: ['salt', { text: 'eggs', qty: 2 }],
    servings: 4,
  }
  await recipes.db.execute(Sql`UPDATE entities SET attributes = ?`, [JSON.stringify(attributes)])
  const { form, save } = await openForm()
  const eggs = form.ingredients[1]?.key ?? ''
  await save(withAmount({ ...form, servings: 6 }, eggs, '3'))
  expect(await recipes.reader.view({ recipeId: SOUP })).toMatchObject({
    status: 'ready',
    selection: { cookingServings: 6 },
    recipe: { yield: 6, ingredients: [{ text: 'salt' }, { text: 'eggs', amount: { value: 3 } }] },
  })
})

test('a recipe without anything can be typed in', async () => {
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
  expect(await recipes.reader.view({ recipeId: SOUP })).toMatchObject({
    recipe: { yield: 2, steps: [{ text: 'Boil.' }] },
  })
})
