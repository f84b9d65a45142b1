import { openTestLibrary } from '@fendles/client/database/testLibrary'
import { addRows, thingRow } from '@fendles/client/database/testRows'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { newId } from '@fendles/core/ids/recordId'
import { testOccurrence, testSession, testTimer } from '@fendles/core/recipes/records/testRecords'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { recordOf } from '@fendles/core/values/recordOf'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { createOperationRunner } from '../operations/createOperationRunner'
import { longMerges } from '../operations/merging/longMerges'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import { openRecipeDevice, type RecipeDevice } from './testRecipeDevice'

/** Tests the same few rounds each time. Use `FENDLES_COOK_ROUNDS=1000` to look for rare faults. */
const { FENDLES_COOK_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 20, seed: 1 }
const TEST_TIMEOUT_MS = 120_000 + ROUNDS.numRuns * 5000

const ACTIONS = ['writeNote', 'changeTimer', 'goToStep', 'tick', 'exchange'] as const

type Action = (typeof ACTIONS)[number]
type Step = {
  onPhone: boolean
  does: Action
  /** If set, the app ends during the action, after about this many database queries. */
  endsAfter: number | undefined
}

const anyStep: fc.Arbitrary<Step> = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom(...ACTIONS),
  endsAfter: fc.option(fc.integer({ min: 1, max: 40 }), { nil: undefined }),
})

const onPhone = (...actions: Action[]): Step[] =>
  actions.map((does) => ({ onPhone: true, does, endsAfter: undefined }))
const onTablet = (...actions: Action[]): Step[] =>
  onPhone(...actions).map((step) => ({ ...step, onPhone: false }))

/** The phone makes the same change twice while it is offline, and the tablet makes it once. */
const ALWAYS_TESTED = ACTIONS.map((does): [Step[]] => [
  [...onPhone(does, does), ...onTablet(does, 'exchange'), ...onPhone('exchange')],
])

test('a device can’t overwrite another device’s change to a cooking session before receiving it', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  const server = await startTestServer()
  const { userId } = await server.person('anna')
  const answer = createOperationRunner(server.context)
  const stored = accountRows(server.context.db, userId)
  const libraries = await Promise.all([openTestLibrary({ userId }), openTestLibrary({ userId })])

  async function playRound(steps: Step[]) {
    const [recipeId, cook, timer, made] = [newId(), newId(), newId(), newId()]
    const recipe = thingRow({ id: recipeId, kind: 'recipe' })
    stored.insert(things, recipe)
    const storedRecords = () => stored.where(recipe_records, Sql`"recipe_id" = ?`, recipeId)
    const theServer = {
      answer: (op: Parameters<typeof answer>[1]) => answer(userId, op, longMerges(userId).merge),
      rows: () => [[recipe_records, storedRecords()] as const],
    }
    const [phone, tablet] = libraries.map((db) =>
      openRecipeDevice(db, theServer, { recipeId, userId }),
    ) as [RecipeDevice, RecipeDevice]
    for (const db of libraries) {
      for (const table of [Sql`${MAIN_QUEUE_SQL}`, Sql`refused_writes`]) {
        await db.execute(Sql`DELETE FROM ${table}`)
      }
      await addRows(db, things, [recipe])
    }
    await phone.exchange()
    await phone.change(cook, testSession())
    await phone.change(timer, testTimer())
    await phone.change(made, testOccurrence())
    for (const device of [phone, tablet]) await device.exchange()

    const targets = {
      writeNote: { id: made, field: 'note' },
      changeTimer: { id: timer, field: 'name' },
      goToStep: { id: cook, field: 'currentStepId' },
    }
    const textsOnServer = () => {
      const contents = new Map(storedRecords().map(({ id, content }) => [id, content]))
      return Object.values(targets).map(
        ({ id, field }) => recordOf(JSON.parse(contents.get(id) ?? '{}'))[field],
      )
    }
    /** Maps each text that a step wrote to the text that it replaced. */
    const writtenOver = new Map<unknown, unknown>()
    const follows = (text: unknown, earlier: unknown): boolean =>
      text === earlier || (writtenOver.has(text) && follows(writtenOver.get(text), earlier))

    async function exchange(device: RecipeDevice, endsAfter?: number) {
      const before = textsOnServer()
      await device.attempt(device.exchange, endsAfter)
      const replaced = textsOnServer().map((text, index) => [text, before[index]])
      expect(replaced.filter(([text, earlier]) => !follows(text, earlier))).toEqual([])
    }

    const done: string[] = []
    for (const [at, { onPhone, does, endsAfter }] of steps.entries()) {
      const device = onPhone ? phone : tablet
      const text = `${does} ${at}.`
      if (does === 'exchange') await exchange(device, endsAfter)
      else {
        const contents = new Map((await device.records()).map(({ id, content }) => [id, content]))
        const { id, field } = does === 'tick' ? { id: cook, field: 'checkedUses' } : targets[does]
        const before = recordOf(contents.get(id))[field]
        const tick = { stepId: 'step', ingredientUseId: text }
        const after = does === 'tick' ? [before, tick].flat() : text
        if (does !== 'tick') writtenOver.set(text, before)
        const result = await device.attempt(() => device.change(id, { [field]: after }), endsAfter)
        if (result !== false && (does === 'tick' || does === 'writeNote')) done.push(text)
      }
    }
    for (const device of [phone, tablet, phone, tablet]) await exchange(device)

    const records = await phone.records()
    expect(await tablet.records()).toEqual(records)
    const refused = await Promise.all([phone.refused(), tablet.refused()])
    const kept = JSON.stringify([records, refused])
    const [note] = textsOnServer()
    const isKept = (text: string) => kept.includes(text) || follows(note, text)
    expect(done.filter((text) => !isKept(text))).toEqual([])

    for (const device of [phone, tablet, phone, tablet]) await device.tryAgain()
    expect(await Promise.all([phone.refused(), tablet.refused()])).toEqual([[], []])
  }

  const manySteps = fc.array(anyStep, { minLength: 4, maxLength: 20 })
  await fc.assert(fc.asyncProperty(manySteps, playRound), { ...ROUNDS, examples: ALWAYS_TESTED })

  await Promise.all(libraries.map((db) => db.close()))
  await server.stop()
})
