import { openTestLibrary } from '@fendles/client/database/testLibrary'
import { addRows, thingRow } from '@fendles/client/database/testRows'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import type { RecipeRecord } from '@fendles/core/recipes/records/recordContents'
import { testIngredient } from '@fendles/core/recipes/records/testRecords'
import { carrySummaryOf, isOpen } from '@fendles/core/recipes/service/carrySummary'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { SHOPPING_TABLES } from '@fendles/core/shopping/shoppingTables'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { createOperationRunner } from '../operations/createOperationRunner'
import { longMerges } from '../operations/merging/longMerges'
import { sortShopping } from '../operations/sortShopping'
import { addVersion } from '../recipes/addVersion'
import { recipeRecords } from '../recipes/recipeRecords'
import type { NoteRecipe } from '../recipes/recipesOfNote'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import { openRecipeDevice, shownRecipe } from './testRecipeDevice'

/** Tests the same few rounds each time. Use `FENDLES_RECIPE_ROUNDS=1000` to look for rare faults. */
const { FENDLES_RECIPE_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 25, seed: 1 }
const TEST_TIMEOUT_MS = 120_000 + ROUNDS.numRuns * 5000

/** Only the first two are corrected or disappear from the source. */
const INGREDIENTS = ['flour', 'eggs', 'butter', 'milk']

const SHOPPING = Object.values(SHOPPING_TABLES)

type Step = {
  onPhone: boolean
  does: 'correct' | 'takeBack' | 'exchange' | 'tryAgain' | 'readAgain' | 'loseLine' | 'buy'
  name: string
  /** If set, the app ends during the action, after this many steps such as database queries. */
  endsAfter: number | undefined
}

const anyStep: fc.Arbitrary<Step> = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom<Step['does'][]>(
    ...(['correct', 'correct', 'correct', 'takeBack', 'buy'] as const),
    ...(['exchange', 'exchange', 'tryAgain', 'tryAgain', 'readAgain', 'loseLine'] as const),
  ),
  name: fc.constantFrom(...INGREDIENTS.slice(0, 2)),
  endsAfter: fc.option(fc.integer({ min: 1, max: 60 }), { nil: undefined }),
})

test('keeps corrections of a recipe when its source changes and the app is interrupted', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  const server = await startTestServer()
  const { userId } = await server.person('anna')
  const answer = createOperationRunner(server.context)
  const stored = accountRows(server.context.db, userId)
  const libraries = await Promise.all([openTestLibrary({ userId }), openTestLibrary({ userId })])

  async function playRound(steps: Step[]) {
    const recipeId = newId()
    const recipe = thingRow({ id: recipeId, kind: 'recipe' })
    stored.insert(things, recipe)
    for (const table of SHOPPING) {
      for (const { id } of stored.where(table, Sql`TRUE`)) stored.remove(table, String(id))
    }

    const inSource = new Set(INGREDIENTS)
    let lastId: string | null = null
    let readings = 0
    function read(): void {
      readings += 1
      const thing = stored.find(things, recipeId) ?? expect.unreachable()
      const source = { noteId: 'note', recipe: recipeIn(inSource, readings), lastId }
      lastId = addVersion({ rows: stored, now: isoNow() }, thing, source).versionId
    }
    read()
    const { ingredients } = shownRecipe(recipeRecords(stored, recipeId)).recipe
    const lineOf = (name: string) =>
      ingredients.find(({ text }) => text.includes(name))?.id ?? expect.unreachable()

    const theServer = {
      answer(op: Parameters<typeof answer>[1]) {
        const result = answer(userId, op, longMerges(userId).merge)
        while (sortShopping(stored, isoNow()));
        return result
      },
      rows: () => [
        [recipe_records, stored.where(recipe_records, Sql`"recipe_id" = ?`, recipeId)] as const,
        ...SHOPPING.map((table) => [table, stored.where(table, Sql`TRUE`)] as const),
      ],
    }
    const devices = []
    for (const db of libraries) {
      await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
      await db.execute(Sql`DELETE FROM refused_writes`)
      await addRows(db, things, [recipe])
      const device = openRecipeDevice(db, theServer, { recipeId, userId })
      await device.exchange()
      // The text last chosen on the device for each ingredient: a correction, or "read" for the text from the source.
      devices.push({ device, choices: new Map<string, string>() })
    }

    let corrections = 0
    for (const { onPhone, does, name, endsAfter } of steps) {
      const { device, choices } = devices[onPhone ? 0 : 1] ?? expect.unreachable()
      if (does === 'loseLine') inSource.delete(name)
      if (does === 'loseLine' || does === 'readAgain') read()
      else if (does === 'buy') await device.attempt(device.buy, endsAfter)
      else if (does === 'exchange') await device.attempt(device.exchange, endsAfter)
      else if (does === 'tryAgain') await device.attempt(device.tryAgain, endsAfter)
      else {
        const id = lineOf(name)
        const text = does === 'correct' ? `correction ${++corrections}` : null
        const value = text === null ? null : testIngredient(id, text)
        const isDone = await device.attempt(() => device.correct(id, value), endsAfter)
        if (isDone) choices.set(name, text ?? 'read')
      }
    }

    for (const { device } of [...devices, ...devices, ...devices]) await device.tryAgain()
    for (const { device } of devices) await device.exchange()
    const [phone = [], tablet] = await Promise.all(devices.map(({ device }) => device.records()))
    expect(await Promise.all(devices.map(({ device }) => device.refused()))).toEqual([[], []])
    expect(tablet).toEqual(phone)
    const [list, otherList] = await Promise.all(devices.map(({ device }) => device.shoppingList()))
    expect(otherList).toEqual(list)
    const listed = list?.sources.filter(({ ingredientKey }) => ingredientKey !== null) ?? []
    const { recipe: final } = shownRecipe(phone)
    if (listed.length > 0) {
      const texts = final.ingredients.map(({ text }) => text)
      expect(listed.map(({ originalText }) => originalText).sort()).toEqual(texts.sort())
    }
    for (const name of INGREDIENTS) {
      const last = devices.flatMap(({ choices }) => choices.get(name) ?? [])
      const isCorrected = last.length > 0 && !last.includes('read')
      const shown = textOf(phone, lineOf(name))
      if (inSource.has(name)) expect(isCorrected ? last : [...last, 'read']).toContain(shown)
      else if (isCorrected) {
        // If the source no longer contains a corrected line, the correction waits for the person's decision.
        const kept = [shown, ...askedAbout(phone)]
        expect(kept.filter((text) => text && last.includes(text))).not.toEqual([])
      }
    }
  }

  const manySteps = fc.array(anyStep, { minLength: 4, maxLength: 20 })
  await fc.assert(fc.asyncProperty(manySteps, playRound), ROUNDS)

  await Promise.all(libraries.map((db) => db.close()))
  await server.stop()
})

/** Returns "read" for a line without corrections. */
function textOf(records: readonly RecipeRecord[], lineId: string): string | undefined {
  const text = shownRecipe(records).recipe.ingredients.find(({ id }) => id === lineId)?.text
  return text?.startsWith('plain') ? 'read' : text
}

/** Corrections of lines that the source no longer contains, which wait for the person's decision. */
function askedAbout(records: readonly RecipeRecord[]): string[] {
  const { version } = shownRecipe(records)
  const open = (carrySummaryOf(records, version.id)?.entries ?? []).filter(isOpen)
  return open.flatMap(({ changeId }) => {
    const content = records.find(({ id }) => id === changeId)?.content
    const target = content?.kind === 'personal_change' ? content.target : null
    return (target?.type === 'ingredient' && target.value?.text) || []
  })
}

function recipeIn(names: ReadonlySet<string>, reading: number): NoteRecipe {
  const ingredients = [...names].map((name) => ({
    text: `plain organic ${name} of reading ${reading}`,
    group: null,
  }))
  const nothing = { steps: [], equipment: [], notes: [], dietary: [], nutrition: [] }
  const unknown = { prepMinutes: null, cookMinutes: null, totalMinutes: null, cuisine: null }
  return {
    key: 'soup',
    name: 'Soup',
    version: String(reading),
    language: null,
    video: null,
    source: {
      id: 'page',
      origin: 'external',
      name: null,
      text: '',
      language: null,
      url: null,
      imageUrl: null,
      fileId: null,
      isPdf: false,
      recipes: [],
      unread: null,
    },
    found: {
      ...nothing,
      ...unknown,
      title: 'Soup',
      servings: '4',
      mealType: null,
      isCut: false,
      ingredients,
    },
  }
}
