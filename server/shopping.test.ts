import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/shoppingList'
import {
  changeShoppingList,
  type ShoppingPlan,
} from '@fendles/client/writes/shopping/changeShoppingList'
import { newId } from '@fendles/core/ids/recordId'
import { testAmount } from '@fendles/core/recipes/records/testRecords'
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
import type { PlanContext, ShoppingList } from '@fendles/core/shopping/shoppingList'
import { planUndoRemoval } from '@fendles/core/shopping/undoRemoval'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestServer } from './testServer'
import { waitForSync } from './testSync'

let server: TestServer
let phone: TestDevice
let tablet: TestDevice

beforeEach(async () => {
  server = await startTestServer()
  const anna = await server.person('anna')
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
