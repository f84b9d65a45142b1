import { openTestLibrary, type TestLibrary } from '@fendles/client/database/testLibrary'
import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/recipes/shoppingList'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { createUploader } from '@fendles/client/upload/createUploader'
import { runWrite, type WriteContext } from '@fendles/client/writes/runWrite'
import {
  changeShoppingList,
  type ShoppingPlan,
} from '@fendles/client/writes/shopping/changeShoppingList'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { testAmount } from '@fendles/core/recipes/records/testRecords'
import { insertSql } from '@fendles/core/schema/insertSql'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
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
import type { ShoppingList } from '@fendles/core/shopping/shoppingList'
import { SHOPPING_TABLES } from '@fendles/core/shopping/shoppingTables'
import { type ListChange, planUndoRemoval } from '@fendles/core/shopping/undoRemoval'
import type { OutboxOp } from '@fendles/core/wire/operations'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { createOperationRunner } from '../operations/createOperationRunner'
import { longMerges } from '../operations/merging/longMerges'
import { sortShopping } from '../operations/sortShopping'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'

/** Tests the same few rounds each time. Use `FENDLES_SHOPPING_ROUNDS=1000` to look for rare faults. */
const { FENDLES_SHOPPING_ROUNDS: rounds } = process.env
const ROUNDS = rounds
  ? { numRuns: Number(rounds), endOnFailure: true }
  : { numRuns: 40, seed: 1, endOnFailure: true }
const TEST_TIMEOUT_MS = 60_000 + ROUNDS.numRuns * 2000

const RECIPES = [recipe('Soup', ['onion', 'leek']), recipe('Stew', ['onions', 'potato', 'leeks'])]

/** What a person does with the list. `at` selects the item. */
const ACTIONS: Record<string, (at: number, list: ShoppingList) => ShoppingPlan> = {
  addRecipe: (at) => {
    const chosen = pick(RECIPES, at) ?? expect.unreachable()
    // Sometimes adds only the first one or two ingredients.
    const ingredientIds = new Set(
      chosen.ingredients.slice(0, at % 3 || undefined).map(({ id }) => id),
    )
    const added = { recipe: chosen, servings: 1 + (at % 4), scale: 1 + (at % 4), ingredientIds }
    return (context) => planAddRecipe(added, context)
  },
  removeRecipe:
    (at, { recipes }) =>
    (context) =>
      planRemoveRecipe(pick(recipes, at)?.id ?? '', context),
  servings: (at, before) => (context) =>
    planRecipeServings(
      { listedId: pick(before.recipes, at)?.id ?? '', servings: 1 + (at % 5), before },
      context,
    ),
  type: (at) => (context) =>
    planAddTypedLine(pick(['onion', '2 leeks', 'milk', 'string'], at) ?? '', context),
  tick:
    (at, { lines }) =>
    (context) =>
      planTickLine({ lineId: pick(lines, at)?.id ?? '', isTicked: at % 4 > 0 }, context),
  clear: () => planClearTicked,
  remove:
    (at, { lines }) =>
    (context) =>
      planRemoveLine(pick(lines, at)?.id ?? '', context),
  rename:
    (at, { lines }) =>
    (context) =>
      planRenameLine({ lineId: pick(lines, at)?.id ?? '', name: 'onion' }, context),
  split:
    (at, { sources }) =>
    (context) =>
      planSplitSource(pick(sources, at)?.id ?? '', context),
  changeAmount:
    (at, { lines }) =>
    (context) => {
      const amount = at % 4 > 0 ? testAmount(String(at), at) : null
      return planChangeAmount({ lineId: pick(lines, at)?.id ?? '', amount }, context)
    },
  moveToAisle:
    (at, { lines }) =>
    (context) => {
      const newName = at % 2 ? 'Bakery' : 'Market'
      return planMoveLine({ lineId: pick(lines, at)?.id ?? '', target: { newName } }, context)
    },
}

/** The app offers to undo these. */
const REMOVALS = ['removeRecipe', 'clear', 'remove']

type Step = { onPhone: boolean; does: string; at: number }

const anyStep: fc.Arbitrary<Step> = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom(
    ...(['exchange', 'exchange', 'exchange', 'send', 'addRecipe', 'undo', 'undo'] as const),
    ...Object.keys(ACTIONS),
  ),
  at: fc.nat(11),
})

const FAILED_BEFORE: Record<string, Step[]> = {
  'a recipe is removed while another device renames one of its lines and changes its servings': [
    { onPhone: true, does: 'addRecipe', at: 0 },
    { onPhone: true, does: 'exchange', at: 0 },
    { onPhone: false, does: 'exchange', at: 0 },
    { onPhone: true, does: 'removeRecipe', at: 0 },
    { onPhone: false, does: 'rename', at: 1 },
    { onPhone: false, does: 'servings', at: 2 },
  ],
}

async function openDevices() {
  const server = await startTestServer()
  const { userId } = await server.person('anna')
  const answer = createOperationRunner(server.context)
  const stored = accountRows(server.context.db, userId)
  const devices = await Promise.all([openTestLibrary({ userId }), openTestLibrary({ userId })])
  let clock = Date.now()

  async function push(ops: OutboxOp[]) {
    const answers = ops.map((op) => answer(userId, op, longMerges(userId).merge))
    while (sortShopping(stored, isoNow()));
    return answers
  }
  /** Replaces the local rows like the sync engine does when nothing is waiting to be sent. */
  async function replaceList({ tx }: WriteContext): Promise<void> {
    expect(await tx.getAll(Sql`SELECT 1 FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
    for (const table of Object.values(SHOPPING_TABLES)) {
      await tx.execute(Sql`DELETE FROM ${quoteIdent(table.name)}`)
      for (const row of stored.where(table, Sql`TRUE`)) {
        await tx.execute(insertSql(table.name, Object.keys(row)), Object.values(row))
      }
    }
    await tx.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  }
  return {
    devices,
    stored,
    async change(db: TestLibrary, plan: ShoppingPlan): Promise<ListChange> {
      clock += 1
      const now = isoNow(new Date(clock))
      return runWrite(db, changeShoppingList, [plan], { userId, now: () => now })
    },
    /** Sends everything, but the server's answer gets lost. */
    async send(db: TestLibrary): Promise<void> {
      const api = {
        async push(ops: OutboxOp[]): Promise<never> {
          await push(ops)
          throw new TypeError('The connection was lost.')
        },
      }
      const upload = createUploader({ db, api, holdRules: [], settleSteps: [] }).uploadMain()
      await upload.catch((error) => expect(error).toBeInstanceOf(TypeError))
    },
    async exchange(db: TestLibrary): Promise<void> {
      await createUploader({ db, api: { push }, holdRules: [], settleSteps: [] }).uploadMain()
      await runWrite(db, (ctx) => ctx.bulk(() => replaceList(ctx)), [], { userId })
    },
    listOn: async (db: TestLibrary) => shoppingListOf(await readOnce(db, shoppingListRead())),
    async stop(): Promise<void> {
      await Promise.all(devices.map((db) => db.close()))
      await server.stop()
    },
  }
}

test.each([
  ['the shopper syncs first', 0, 1],
  ['the cook syncs first', 1, 0],
])(
  'unticks a bought ingredient when another device raises the servings: %s',
  async (_order, first, second) => {
    const { devices, change, exchange, listOn, stop } = await openDevices()
    const [shopper, cook] = devices
    const recipe = RECIPES[0] ?? expect.unreachable()
    const ingredientIds = new Set(recipe.ingredients.map(({ id }) => id))
    await change(shopper, (context) =>
      planAddRecipe({ recipe, servings: 1, scale: 1, ingredientIds }, context),
    )
    for (const db of devices) await exchange(db)
    const before = await listOn(cook)
    const listedId = before.recipes[0]?.id ?? ''
    const lineId = before.lines.find(({ name }) => name === 'onion')?.id ?? ''
    await change(shopper, (context) => planTickLine({ lineId, isTicked: true }, context))
    // The typed onion is a separate line only while the recipe's onion is ticked.
    await change(shopper, (context) => planAddTypedLine('onion', context))
    await change(cook, (context) => planRecipeServings({ listedId, servings: 3, before }, context))
    for (const at of [first, second]) await exchange(devices[at] ?? shopper)
    expect((await listOn(devices[second] ?? cook)).lines.map(({ tickedAt }) => tickedAt)).toEqual([
      null,
      null,
    ])
    await stop()
  },
)

test('keeps every item that somebody still needs when two devices change the shopping list offline', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  const { devices, stored, change, exchange, send, listOn, stop } = await openDevices()

  async function playRound(steps: Step[]) {
    for (const table of Object.values(SHOPPING_TABLES)) {
      for (const { id } of stored.where(table, Sql`TRUE`)) stored.remove(table, String(id))
    }
    for (const db of devices) await exchange(db)

    const needed = new Set<string>()
    /**
     * Items that were bought or removed individually. They may stay off the list even if the other
     * device still needs them, unlike the items of a removed recipe.
     */
    const settled = new Map<TestLibrary, Set<string>>(devices.map((db) => [db, new Set()]))
    const removals = new Map<TestLibrary, ListChange>()
    for (const { onPhone, does, at } of steps) {
      const db = devices[onPhone ? 0 : 1] ?? expect.unreachable()
      if (does === 'send' || does === 'exchange') {
        await (does === 'send' ? send : exchange)(db)
        continue
      }
      const before = await listOn(db)
      const removal = removals.get(db)
      const undo: ShoppingPlan = (context) => (removal ? planUndoRemoval(removal, context) : [])
      const changed = await change(db, ACTIONS[does]?.(at, before) ?? undo)
      if (does === 'undo') removals.delete(db)
      else if (REMOVALS.includes(does)) removals.set(db, changed)
      const list = await listOn(db)
      const after = openSources(list)
      for (const id of openSources(before)) {
        if (after.has(id)) continue
        needed.delete(id)
        if (does !== 'removeRecipe') settled.get(db)?.add(id)
      }
      for (const id of wantedAnew(before, list)) {
        if (!after.has(id)) continue
        needed.add(id)
        settled.get(db)?.delete(id)
      }
    }
    for (const db of [...devices, ...devices]) await exchange(db)

    const [phone, tablet] = await Promise.all(devices.map(listOn))
    if (!phone) return expect.unreachable()
    expect(tablet).toEqual(phone)
    const open = openSources(phone)
    const mayBeMissing = new Set([...settled.values()].flatMap((ids) => [...ids]))
    expect([...needed].filter((id) => !open.has(id) && !mayBeMissing.has(id))).toEqual([])

    const ids = (rows: readonly { id: string }[]) => rows.map(({ id }) => id).sort()
    const used = (all: (string | null)[]) => [...new Set(all)].filter((id) => id !== null).sort()
    expect(ids(phone.lines)).toEqual(used(phone.sources.map(({ lineId }) => lineId)))
    expect(ids(phone.recipes)).toEqual(
      used(phone.sources.map(({ shoppingRecipeId }) => shoppingRecipeId)),
    )
    expect(phone.sources.filter(({ sortState }) => sortState === 'waiting')).toEqual([])
  }

  const manySteps = fc.array(anyStep, { minLength: 3, maxLength: 20 })
  await fc.assert(fc.asyncProperty(manySteps, playRound), {
    ...ROUNDS,
    examples: Object.values(FAILED_BEFORE).map((steps): [Step[]] => [steps]),
  })
  await stop()
})

/** Returns the new sources, and all sources of recipes whose number of servings has changed. */
function wantedAnew(before: ShoppingList, { sources, recipes }: ShoppingList): string[] {
  const idsBefore = new Set(before.sources.map(({ id }) => id))
  const servings = new Map(before.recipes.map((recipe) => [recipe.id, recipe.servings]))
  const changed = new Set<string | null>(
    recipes.filter((recipe) => servings.get(recipe.id) !== recipe.servings).map(({ id }) => id),
  )
  return sources
    .filter(({ id, shoppingRecipeId }) => !idsBefore.has(id) || changed.has(shoppingRecipeId))
    .map(({ id }) => id)
}

/** Returns the sources of items that haven't been bought yet. */
function openSources({ sources, lines }: ShoppingList): Set<string> {
  const open = new Set(lines.filter(({ tickedAt }) => tickedAt === null).map(({ id }) => id))
  return new Set(sources.filter(({ lineId }) => open.has(lineId)).map(({ id }) => id))
}

function pick<Item>(items: readonly Item[], at: number): Item | undefined {
  return items[at % Math.max(1, items.length)]
}

function recipe(title: string, names: string[]): RecipeToBuy {
  const ingredients = names.map((name) => ({
    id: `${title} ${name}`,
    name,
    text: name,
    amount: testAmount('1', 1),
  }))
  return { recipeId: newId(), title, baseServings: 1, ingredients }
}
