import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/recipes/shoppingList'
import { openRecipeStore } from '@fendles/client/recipes/openRecipeStore'
import { sendRefusedAgain } from '@fendles/client/recipes/review/sendRefusedAgain'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { changeOlderRecipe } from '@fendles/client/writes/recipes/changeOlderRecipe'
import {
  changeShoppingList,
  type ShoppingPlan,
} from '@fendles/client/writes/shopping/changeShoppingList'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { createRecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { testAmount, testChange, testIngredient } from '@fendles/core/recipes/records/testRecords'
import { isShown, type ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { Sql } from '@fendles/core/schema/sql'
import {
  planAddTypedLine,
  planChangeAmount,
  planClearTicked,
  planMoveLine,
  planRemoveLine,
  planRenameLine,
  planSplitSource,
  planTickLine,
} from '@fendles/core/shopping/linesOfList'
import {
  planAddRecipe,
  planRecipeServings,
  planRemoveRecipe,
  type RecipeToBuy,
} from '@fendles/core/shopping/recipesOnList'
import { recipeToBuy } from '@fendles/core/shopping/recipeToBuy'
import type { PlanContext, ShoppingList } from '@fendles/core/shopping/shoppingList'
import { planUndoRemoval } from '@fendles/core/shopping/undoRemoval'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestAccount, type TestAccount, thingOp } from './operations/testAccount'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestServer } from './testServer'
import { waitForSync } from './testSync'

let server: TestServer
let anna: TestAccount
let phone: TestDevice
let tablet: TestDevice

beforeEach(async () => {
  server = await startTestServer()
  anna = await openTestAccount(server)
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
})

afterEach(async () => {
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

const soup = recipe('Soup', { onion: 2, carrots: 3 })
const stew = recipe('Stew', { 'large onions, sliced': 1, potatoes: 4 })

test('merges lines for the same thing to buy, even if their wording differs', async () => {
  await change(phone, addRecipe(soup), addRecipe(stew))
  await change(phone, typed('Milk'), typed('6 eggs'), typed('2 eggs'), typed('Gift for Mum'))
  await syncBoth()
  expect(await listOn(tablet)).toEqual([
    'Dairy and eggs: Milk (Milk)',
    'Dairy and eggs: eggs (6 eggs, 2 eggs)',
    'Produce: carrots (3 carrots)',
    'Produce: onion (2 onion, 1 large onions, sliced)',
    'Produce: potatoes (4 potatoes)',
    '–: Gift for Mum (Gift for Mum)',
  ])
  await change(tablet, (context) => planRemoveRecipe(listedRecipeId(context.list, 'Soup'), context))
  await syncBoth()
  expect(await listOn(phone)).toContain('Produce: onion (1 large onions, sliced)')
  expect(await listOn(phone)).toHaveLength(5)
})

test('the server merges nothing into lines that people ticked or edited, and leaves moved lines in their aisle', async () => {
  await change(phone, typed('Milk'), typed('Bread'), typed('Apples'), typed('Salt'), typed('Tea'))
  await syncBoth()
  await change(
    phone,
    tick('Milk'),
    onLine('Bread', (lineId, context) =>
      planChangeAmount({ lineId, amount: testAmount('2 loaves', 2, 'loaves') }, context),
    ),
    onLine('Apples', (lineId, context) =>
      planMoveLine({ lineId, target: { newName: 'Market' } }, context),
    ),
    onLine('Salt', (lineId, context) => planRenameLine({ lineId, name: 'Sea salt' }, context)),
    onLine('Tea', (lineId, { list, ...context }) => {
      const source = list.sources.find((other) => other.lineId === lineId)
      return planSplitSource(source?.id ?? '', { list, ...context })
    }),
  )
  await syncBoth()
  await change(tablet, typed('milk'), typed('bread'), typed('apple'), typed('salt'), typed('tea'))
  await syncBoth()
  expect(await listOn(phone)).toEqual([
    'Bakery: Bread (Bread)',
    'Bakery: bread (bread)',
    'Dairy and eggs: Milk (Milk) ✓',
    'Dairy and eggs: milk (milk)',
    'Drinks: Tea (Tea)',
    'Drinks: tea (tea)',
    'Market: Apples (Apples, apple)',
    'Oils, sauces and spices: Sea salt (Salt)',
    'Oils, sauces and spices: salt (salt)',
  ])
})

const additions: [string, ShoppingPlan][] = [
  [
    'more servings',
    (context) => {
      const { list: before } = context
      return planRecipeServings(
        { listedId: listedRecipeId(before, 'Soup'), servings: 8, before },
        context,
      )
    },
  ],
  ['one more ingredient', addRecipe(soup)],
]

test.each(
  additions.flatMap(([what, add]) => [
    { what, add, order: 'first' },
    { what, add, order: 'last' },
  ]),
)(
  'a recipe that one device removes stays on the list if another adds $what (the addition is sent $order)',
  async (one) => {
    await change(phone, addRecipe(soup, ['onion']), typed('Milk'))
    await syncBoth()
    await disconnectBoth()
    await change(phone, one.add)
    await change(tablet, (context) =>
      planRemoveRecipe(listedRecipeId(context.list, 'Soup'), context),
    )
    await syncBoth(one.order === 'first' ? [phone, tablet] : [tablet, phone])
    expect(await listOn(phone)).toEqual([
      'Dairy and eggs: Milk (Milk)',
      ...(one.add === additions[1]?.[1] ? ['Produce: carrots (3 carrots)'] : []),
      'Produce: onion (2 onion)',
    ])
  },
)

test.each(['older', 'newer'])(
  'a tick on the %s of two lines for the same thing leaves the other one unticked',
  async (which) => {
    await disconnectBoth()
    const isOlder = which === 'older'
    if (!isOlder) await change(tablet, addRecipe(stew))
    await change(phone, addRecipe(soup))
    await send(phone)
    if (isOlder) await change(tablet, addRecipe(stew))
    await change(phone, tick('onion'))
    await send(tablet)
    await syncBoth()
    const onions = (await listOn(phone)).filter((line) => line.includes('onion'))
    expect(onions).toEqual([
      expect.stringMatching(/\(1 large onions, sliced\)$/),
      'Produce: onion (2 onion) ✓',
    ])
  },
)

test('a line that was unticked isn’t cleared by a device on which it is still ticked', async () => {
  await change(phone, typed('Milk'), typed('Tea'))
  await change(phone, tick('Milk'), tick('Tea'))
  await syncBoth()
  for (const order of [
    [phone, tablet],
    [tablet, phone],
  ]) {
    await disconnectBoth()
    await change(phone, tick('Milk', false))
    await change(tablet, planClearTicked)
    await syncBoth(order)
    expect(await listOn(phone)).toEqual(['Dairy and eggs: Milk (Milk)'])
    await change(phone, tick('Milk'))
    await syncBoth()
  }
})

test('undoing a clear restores the ticked lines on both devices, but not a line removed since', async () => {
  await change(phone, addRecipe(soup), typed('Milk'), typed('Tea'))
  await change(phone, tick('onion'), tick('carrots'), tick('Tea'))
  await syncBoth()
  const whole = await listOn(phone)
  const cleared = await phone.write(changeShoppingList, planClearTicked)
  await syncBoth()
  await change(tablet, onLine('Milk', planRemoveLine))
  await syncBoth()
  await change(phone, (context) => planUndoRemoval(cleared, context))
  await syncBoth()
  expect(await listOn(tablet)).toEqual(whole.filter((line) => !line.includes('Milk')))
})

test('removing a line keeps what another device has added to it since', async () => {
  await change(phone, addRecipe(soup))
  await syncBoth()
  await disconnectBoth()
  await change(phone, onLine('onion', planRemoveLine))
  await change(tablet, addRecipe(stew))
  await syncBoth([tablet, phone])
  expect((await listOn(phone)).filter((line) => line.includes('onion'))).toEqual([
    'Produce: onion (1 large onions, sliced)',
  ])
})

test('follows its recipes: a corrected note, a recipe that another device put on the list, and the recipe that is kept after a conflict', async () => {
  await anna.allowAi()
  const text = '# Chutney\nServes 4\n## Ingredients\n- 2 onions\n- 100 g sugar\n## Steps\n1. Boil.'
  const { id: noteId } = await phone.write(makeNote, { content: text })
  await syncBoth()
  const recipes = () =>
    phone.db.getAll<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE kind = 'recipe'`)
  await expect.poll(recipes).toHaveLength(1)
  const recipeId = (await recipes())[0]?.id ?? expect.unreachable()
  const view = (device: TestDevice) => viewOn(device, recipeId)
  await change(phone, addRecipe(recipeToBuy(await view(phone))))

  const content = text.replace('2 onions', '12 onions\n- 3 leeks')
  await phone.write(changeNoteText, { noteId, content })
  await syncBoth()
  await expect.poll(() => amountsOn(tablet)).toEqual({ leeks: 3, onions: 12, sugar: 100 })

  const correct = (device: TestDevice, onions: number, more?: IngredientLine[]) =>
    correctOn(device, recipeId, { amounts: { onions }, more })
  await disconnectBoth()
  await correct(phone, 8)
  await correct(tablet, 5, [testIngredient(newId(), 'figs', testAmount('6', 6))])
  expect(await amountsOn(tablet)).toMatchObject({ figs: 6, onions: 5 })
  await syncBoth([phone, tablet])
  expect(await amountsOn(tablet)).toEqual({ leeks: 3, onions: 8, sugar: 100 })
  await tablet.write(sendRefusedAgain, recipeId)
  await syncBoth()
  expect(await amountsOn(phone)).toEqual({ figs: 6, leeks: 3, onions: 5, sugar: 100 })

  for (const [onions, order] of [
    [9, [tablet, phone]],
    [4, [phone, tablet]],
  ] as const) {
    await change(phone, (context) =>
      planRemoveRecipe(listedRecipeId(context.list, 'Chutney'), context),
    )
    await syncBoth()
    await disconnectBoth()
    await correct(phone, onions)
    await change(tablet, addRecipe(recipeToBuy(await view(tablet))))
    await syncBoth([...order])
    expect(await amountsOn(phone)).toEqual({ figs: 6, leeks: 3, onions, sugar: 100 })
  }
})

test.each(['first', 'last'])(
  'a recipe that one device corrects while another ticks and adds ingredients is bought as corrected (the correction is sent %s)',
  async (order) => {
    const recipe = await saveRecipe(['2 onions', '1 leek', '100 g sugar'])
    const withoutSugar = recipe.ingredients.slice(0, 2).map(({ id }) => id)
    await change(phone, addRecipe(recipe, withoutSugar))
    await syncBoth()
    await disconnectBoth()
    await correctOn(phone, recipe.recipeId, { amounts: { onions: 8, sugar: 300 } })
    await change(tablet, tick('onions'), addRecipe(recipe))
    await syncBoth(order === 'first' ? [phone, tablet] : [tablet, phone])
    expect(await amountsOn(tablet)).toEqual({ leek: 1, onions: 8, sugar: 300 })
    expect(await listOn(tablet)).toContain('Produce: onions (onions)')
  },
)

test('a recipe that two devices put on the list is bought once', async () => {
  const recipe = await saveRecipe(['2 onions', '100 g sugar'])
  const [onions, sugar] = recipe.ingredients.map(({ id }) => new Set([id]))
  if (!onions || !sugar) return expect.unreachable()
  await disconnectBoth()
  await change(phone, (context) =>
    planAddRecipe({ recipe, servings: 4, scale: 1, ingredientIds: onions }, context),
  )
  await change(tablet, (context) =>
    planAddRecipe({ recipe, servings: 8, scale: 2, ingredientIds: sugar }, context),
  )
  await syncBoth()
  expect(await listOn(phone)).toEqual(['Baking: sugar (sugar)', 'Produce: onions (onions)'])
  const { recipes } = shoppingListOf(await readOnce(phone.db, shoppingListRead()))
  expect(recipes.map(({ servings, scale }) => ({ servings, scale }))).toEqual([
    { servings: 8, scale: 2 },
  ])
})

test('contains each ingredient once after a recipe was typed in and corrected offline', async () => {
  const recipeId = await saveSoup()
  await disconnectBoth()
  await typeIn(recipeId, ['2 leeks', 'salt'])
  await change(phone, addRecipe(recipeToBuy(await viewOn(phone, recipeId))))
  await typeIn(recipeId, ['3 leeks, sliced', 'salt', '1 onion'])
  const expected = [
    ['leeks, sliced', 3],
    ['onion', 1],
    ['salt', null],
  ]
  const toBuyOn = async (device: TestDevice) => Object.entries(await amountsOn(device)).sort()
  expect(await toBuyOn(phone)).toEqual(expected)
  await syncBoth()
  expect((await viewOn(tablet, recipeId)).status).toBe('ready')
  expect(await toBuyOn(tablet)).toEqual(expected)
  expect(await listOn(tablet)).toHaveLength(3)
})

/** Saves a recipe without ingredients. */
async function saveSoup(): Promise<ThingId> {
  const recipeId = newId()
  await anna.push(thingOp(recipeId, { name: 'Soup', kind: 'recipe' }))
  await syncBoth()
  return recipeId
}

function typeIn(recipeId: ThingId, ingredients: string[]): Promise<void> {
  return phone.write(changeOlderRecipe, {
    recipeId,
    edit: (attributes) => ({ ...attributes, ingredients, servings: 4 }),
  })
}

async function saveRecipe(ingredients: string[]): Promise<RecipeToBuy> {
  const recipeId = await saveSoup()
  await typeIn(recipeId, ingredients)
  await syncBoth()
  return recipeToBuy(await viewOn(phone, recipeId))
}

async function correctOn(
  device: TestDevice,
  recipeId: ThingId,
  { amounts, more = [] }: { amounts: Record<string, number>; more?: IngredientLine[] | undefined },
): Promise<void> {
  const shown = await viewOn(device, recipeId)
  if (shown.status !== 'ready') return expect.unreachable()
  const { id, recipe } = shown
  const corrected = recipe.ingredients.flatMap((line) => {
    const value = amounts[line.text]
    return value === undefined ? [] : { ...line, amount: testAmount(String(value), value) }
  })
  const changes = [...corrected, ...more].map((value) => ({
    id: newId(),
    op: 'upsert' as const,
    expectedRevision: 0,
    content: testChange({ type: 'ingredient', id: value.id ?? '', value }, id),
  }))
  await readerOn(device).commitDraft(recipeId, { sourceRevisionId: id, changes })
}

async function viewOn(device: TestDevice, recipeId: ThingId): Promise<ShownRecipe> {
  const shown = await readerOn(device).view(recipeId)
  return isShown(shown) ? shown : expect.unreachable()
}

function readerOn(device: TestDevice) {
  return createRecipeReader(openRecipeStore({ phase: 'ready', ...device }))
}

async function amountsOn({ db }: TestDevice): Promise<Record<string, number | null>> {
  const { sources } = shoppingListOf(await readOnce(db, shoppingListRead()))
  return Object.fromEntries(
    sources.map(({ originalText, amount }) => [originalText, amount?.value ?? null]),
  )
}

function recipe(title: string, ingredients: Record<string, number>): RecipeToBuy {
  return {
    recipeId: newId(),
    title,
    baseServings: 4,
    ingredients: Object.entries(ingredients).map(([name, value]) => ({
      id: name,
      name,
      text: `${value} ${name}`,
      amount: testAmount(String(value), value),
    })),
  }
}

function addRecipe(
  recipe: RecipeToBuy,
  wanted = recipe.ingredients.map(({ id }) => id),
): ShoppingPlan {
  const added = { recipe, servings: 4, scale: 1, ingredientIds: new Set(wanted) }
  return (context) => planAddRecipe(added, context)
}

function typed(text: string): ShoppingPlan {
  return (context) => planAddTypedLine(text, context)
}

function tick(name: string, isTicked = true): ShoppingPlan {
  return onLine(name, (lineId, context) => planTickLine({ lineId, isTicked }, context))
}

function onLine(
  name: string,
  plan: (lineId: string, context: PlanContext) => ReturnType<ShoppingPlan>,
): ShoppingPlan {
  return (context) => {
    const line = context.list.lines.find((other) => other.name === name)
    if (!line) throw new Error(`Nothing on the list is called ${name}.`)
    return plan(line.id, context)
  }
}

function listedRecipeId({ recipes }: ShoppingList, title: string): string {
  return recipes.find((other) => other.title === title)?.id ?? ''
}

async function change(device: TestDevice, ...plans: ShoppingPlan[]): Promise<void> {
  for (const plan of plans) await device.write(changeShoppingList, plan)
}

async function disconnectBoth(): Promise<void> {
  await Promise.all([phone.disconnect(), tablet.disconnect()])
}

async function send(device: TestDevice): Promise<void> {
  device.connect()
  await expect.poll(() => device.unsent()).toEqual([])
  await device.disconnect()
}

async function syncBoth(order = [phone, tablet]): Promise<void> {
  await disconnectBoth()
  for (const device of order) await send(device)
  for (const device of order) device.connect()
  await waitForSync(server, phone, tablet)
}

async function listOn({ db }: TestDevice): Promise<string[]> {
  const list = shoppingListOf(await readOnce(db, shoppingListRead()))
  return list.lines
    .map(({ id, name, aisleId, tickedAt }) => {
      const aisle = list.aisles.find((other) => other.id === aisleId)?.name ?? '–'
      const sources = list.sources.filter(({ lineId }) => lineId === id)
      const texts = sources.map(({ originalText }) => originalText).join(', ')
      return `${aisle}: ${name} (${texts})${tickedAt === null ? '' : ' ✓'}`
    })
    .sort()
}
